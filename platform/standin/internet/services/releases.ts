// The maker's download server with the next version's Setup, and the notes of every release.
import { createHash } from 'node:crypto';
import { BUILD, SERVICES } from '../../../../common/services.ts';
import { setupFile } from '../../pc/own-program.ts';
import { type Answer, json, type Service, text } from '../answers.ts';

/**
 * Offers one newer version to the updater and describes any release it is asked about. The update
 * feed builds its files from NEXT_VERSION on each request, while the notes take their version from
 * the tag in the address and have the same text for all of them.
 */
export const NEXT_VERSION = '0.6.2';
const PUBLISHED_AT = '2026-11-18T09:30:00Z';

const NOTES = `## What's new

- **Quicker start.** Home is there before the art has loaded.
- Collections keep their order when you rename them.
- Trailers remember their volume.

## Fixed

- Games on a second drive are found again after the drive was away.
- The Guide button brings Zolvarin back from borderless games.
`;

/** The files of a feed that offers this Setup, by name. */
export function releaseFiles(version: string, setup = setupFile(version)): Record<string, Answer> {
  // The name stands both in latest.yml and as the key of the download, so the address that the
  // feed gives leads back to this record.
  const name = `Zolvarin-Setup-${version}.exe`;
  // Hash and size are taken from the very bytes served below; a setup changed after this point
  // would no longer match its own feed.
  const sha512 = createHash('sha512').update(setup).digest('base64');
  const file = `  - url: ${name}\n    sha512: ${sha512}\n    size: ${Buffer.byteLength(setup)}`;
  return {
    'latest.yml': text(`version: ${version}\nfiles:\n${file}\nreleaseDate: '${PUBLISHED_AT}'\n`),
    [name]: { headers: { 'Content-Type': 'application/octet-stream' }, body: setup },
  };
}

export const updateFeed: Service = {
  hosts: [new URL(BUILD.UPDATE_FEED_URL).hostname],
  // What follows the feed's own path must equal a file name exactly, such as latest.yml, so the
  // feed's address has to end with a slash. Any other name gives undefined.
  answer: ({ url }) => releaseFiles(NEXT_VERSION)[url.pathname.slice(new URL(BUILD.UPDATE_FEED_URL).pathname.length)],
};

export const releaseNotes: Service = {
  hosts: [new URL(SERVICES.githubApi).hostname],
  answer({ url, headers }) {
    // The tag must begin with v: /repos/someone/thing-alpha/releases/tags/v0.6.2 gives
    // "someone/thing-alpha" and "v0.6.2". A path of another form leaves the tag undefined and ends
    // in the 404 below.
    const [, repository = '', tag] = /^\/repos\/([^/]+\/[^/]+)\/releases\/tags\/(v[^/]+)$/.exec(url.pathname) ?? [];
    // To a stranger, a private repository does not exist.
    const isVisible = repository.endsWith('-alpha') || headers.authorization;
    if (!tag || !isVisible) return json({ message: 'Not Found', status: '404' }, 404);
    return json({
      tag_name: tag,
      name: `Zolvarin ${tag.slice(1)}`,
      body: NOTES.replaceAll('\n', '\r\n'),
      html_url: `${SERVICES.github}/${repository}/releases/tag/${tag}`,
      published_at: PUBLISHED_AT,
    });
  },
};
