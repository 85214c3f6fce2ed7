// The names that the Setup, in any of its versions, puts directly into an install root.
import {
  CLEANUP_MANIFEST_NAME,
  INSTALL_PAYLOAD_ENTRIES,
  POINTER_FILE_NAME,
  STALE_NSIS_PAYLOAD,
  VERSIONS_DIR_NAME,
} from '../names.ts';

const PAYLOAD_STAGING_NAME = '.zolvarin-payload-staging';
const PAYLOAD_HOLDING_NAME = '.zolvarin-previous-payload';

const HALF_PLACED = /^(current\.json\.tmp|\.zolvarin-cleanup\.json\.tmp|Zolvarin\.exe\.stubtmp)-\d+$/;

/** Scratch folders of older Setups, and files that an interrupted one never renamed into place. */
export const isScratchEntry = (name: string) =>
  name === PAYLOAD_STAGING_NAME || name === PAYLOAD_HOLDING_NAME || HALF_PLACED.test(name);

const OWN_NAMES = [
  VERSIONS_DIR_NAME,
  POINTER_FILE_NAME,
  CLEANUP_MANIFEST_NAME,
  ...INSTALL_PAYLOAD_ENTRIES,
  ...STALE_NSIS_PAYLOAD,
];

export const isOwnRootEntry = (name: string) =>
  isScratchEntry(name) || OWN_NAMES.some(own => own.toLowerCase() === name.toLowerCase());
