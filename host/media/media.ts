// The games' pictures, trailers and stored media: four services behind one door.
import type { HostParts } from '../parts.ts';
import type { Appdetails } from '../steam/store/appdetails.ts';
import { createArtService } from './art/service.ts';
import { createCacheService } from './cache/service.ts';
import { createPinService } from './pins/service.ts';
import { createTrailerService } from './trailers/service.ts';

/** `appdetails` is the host's shared one, so that trailer lookups keep its pace. */
export function createMedia(parts: HostParts, appdetails: Pick<Appdetails, 'fetchAppdetailsRich'>) {
  const { setupArtCache, getCache } = createCacheService(parts);
  const pins = createPinService(parts);
  return {
    handlers: {
      ...createArtService(parts, getCache, pins),
      ...createTrailerService(parts.platform, appdetails),
      ...pins.handlers,
    },
    /** When the platform is ready, before the window. */
    takeOverSchemes() {
      setupArtCache();
      pins.setupPinStore();
    },
  };
}
