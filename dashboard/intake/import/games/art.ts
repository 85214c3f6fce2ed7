// First art for a game from outside Steam: that of the Steam app with the same name.
import { SERVICES } from '../../../../common/services.ts';
import { askHost } from '../../../core/desktop.ts';
import type { ImportArt } from '../../api.ts';

const PROBE_LIMIT_MS = 8000;

const NO_ART: ImportArt = { coverUrl: '', heroUrl: '', steamAppid: null };

const probeImage = (src: string) =>
  new Promise<boolean>(settle => {
    Object.assign(new Image(), { onload: () => settle(true), onerror: () => settle(false), src });
    setTimeout(settle, PROBE_LIMIT_MS, false);
  });

/** Never rejects. What is not found here is left to the art resolver. */
export async function enrichImportedGame({ name, launcher }: { name: string; launcher: string }): Promise<ImportArt> {
  const match = launcher === 'steam' ? null : await askHost('steamMatch', { name });
  if (match?.ok === false && match.error !== 'notfound') return { ...NO_ART, steamAppid: 0 };
  if (!match?.ok || !match.appid) return NO_ART;
  const steamAppid = match.appid;
  const folder = `${SERVICES.steamClassicImages}/steam/apps/${steamAppid}`;
  const [coverUrl, heroUrl] = [`${folder}/library_600x900.jpg`, `${folder}/library_hero.jpg`];
  if (await probeImage(coverUrl)) return { coverUrl, heroUrl, steamAppid };
  return { coverUrl: '', heroUrl: (await probeImage(heroUrl)) ? heroUrl : '', steamAppid };
}
