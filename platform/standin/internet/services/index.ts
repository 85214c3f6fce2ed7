// Everyone who is online. The first that answers an address wins.
import type { Service } from '../answers.ts';
import { ads } from './ads.ts';
import { feedbackForm } from './feedback-form.ts';
import { liveEvents } from './live-events.ts';
import { logos } from './logos.ts';
import { shops } from './shops.ts';
import { steamApi } from './steam-api.ts';
import { steamCommunity } from './steam-community.ts';
import { steamImages } from './steam-images.ts';
import { steamStore } from './steam-store.ts';
import { steamTrailers } from './steam-trailers.ts';
import { steamGridDb } from './steamgriddb.ts';
import { videos } from './videos.ts';
import { communityWikis, wikipedia } from './wikis.ts';

export const SERVICES_ONLINE: readonly Service[] = [
  steamTrailers,
  steamImages,
  steamApi,
  steamStore,
  steamCommunity,
  steamGridDb,
  videos,
  logos,
  communityWikis,
  wikipedia,
  liveEvents,
  shops,
  feedbackForm,
  ads,
];
