// Everyone who is online. The first that answers an address wins.
import type { Service } from '../answers.ts';
import { ads } from './ads.ts';
import { bank } from './bank.ts';
import { feedbackForm } from './feedback-form.ts';
import { itunes } from './itunes.ts';
import { liveEvents } from './live-events.ts';
import { logos } from './logos.ts';
import { releaseNotes, updateFeed } from './releases.ts';
import { shops } from './shops.ts';
import { steamApi } from './steam-api.ts';
import { steamCommunity } from './steam-community.ts';
import { steamImages } from './steam-images.ts';
import { steamAvatars } from './steam-people/api.ts';
import { steamOwnPages } from './steam-people/community.ts';
import { steamSignIn } from './steam-people/sign-in.ts';
import { steamStore } from './steam-store.ts';
import { steamTrailers } from './steam-trailers.ts';
import { steamGridDb } from './steamgriddb.ts';
import { videos } from './videos.ts';
import { communityWikis, wikipedia } from './wikis.ts';

/**
 * Sets the order in which the made-up services are asked about an address. A service that does not
 * know an address gives nothing back, and the search moves on to the next entry. Order matters
 * where entries share a host: steamCommunity answers any path under /id/ or /profiles/ on
 * steamcommunity.com, so an entry meant to take such a path has to stand ahead of it.
 */
export const SERVICES_ONLINE: readonly Service[] = [
  steamSignIn,
  steamOwnPages,
  steamAvatars,
  steamTrailers,
  steamImages,
  steamApi,
  steamStore,
  steamCommunity,
  steamGridDb,
  videos,
  itunes,
  logos,
  communityWikis,
  wikipedia,
  liveEvents,
  updateFeed,
  releaseNotes,
  shops,
  bank,
  feedbackForm,
  ads,
];
