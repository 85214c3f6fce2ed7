// Everyone who is online. The first that answers an address wins.
import type { Service } from '../answers.ts';
import { steamImages } from './steam-images.ts';

export const SERVICES_ONLINE: readonly Service[] = [steamImages];
