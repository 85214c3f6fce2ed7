// The web requests that the dashboard may not make itself. Nothing is kept between calls.
import type { HostParts } from '../parts.ts';
import { createNews } from './news.ts';
import { createOpenExternal } from './open-external.ts';
import { createSgdbRelay } from './sgdb.ts';
import { createTextFetch } from './text-fetch.ts';
import { createVideoSearch } from './video-search.ts';

export const createWebRelays = (parts: Pick<HostParts, 'platform' | 'mainDiag'>) => ({
  ...createVideoSearch(parts),
  ...createNews(parts),
  ...createSgdbRelay(parts),
  ...createTextFetch(parts),
  ...createOpenExternal(parts),
});
