// The release notes of the running version, from the channel's repository.
import type { HostHandlers } from '../../bridge/desktop.ts';
import { discardBody, readJson } from '../../common/bodies.ts';
import { textOf } from '../../common/records.ts';
import { BUILD, SERVICES } from '../../common/services.ts';
import { messageOf } from '../../common/words.ts';
import type { UpdateParts } from './settings.ts';

export function createReleaseNotes({ platform, settings }: UpdateParts): HostHandlers['getReleaseNotes'] {
  const { version } = platform.app;
  // A release is found only if its tag is the version with a leading v, such as v0.6.1 for 0.6.1.
  const tag = `v${version}`;

  function request() {
    // Null on the alpha channel. Spreading a null or empty token below adds no Authorization
    // header, so the request goes out anonymously.
    const token = settings.readGithubToken();
    return platform.web.fetch(
      `${SERVICES.githubApi}/repos/${BUILD.REPO_OWNER}/${settings.updateRepo}/releases/tags/${tag}`,
      {
        headers: {
          Accept: 'application/vnd.github+json',
          'User-Agent': 'Zolvarin',
          'X-GitHub-Api-Version': '2022-11-28',
          ...(token && { Authorization: `Bearer ${token}` }),
        },
        timeoutMs: 15_000,
      },
    );
  }

  return async () => {
    try {
      const response = await request();
      if (!response.ok) {
        // The body of a refused request is not needed, but leaving it unread could hold the
        // connection open.
        discardBody(response);
        return { ok: false, error: `http-${response.status}`, version };
      }
      const release = (await readJson(response)) as Record<string, unknown>;
      // Fields are read one by one as text because the answer's shape is not checked; a release
      // without a name falls back to its tag.
      const field = (name: string) => textOf(release[name]);
      return {
        ok: true,
        version,
        name: field('name') || tag,
        body: field('body'),
        html_url: field('html_url'),
        published_at: field('published_at'),
      };
    } catch (error) {
      // A network error, a timeout or an unreadable answer all arrive here and become an ordinary
      // answer.
      return { ok: false, error: messageOf(error), version };
    }
  };
}
