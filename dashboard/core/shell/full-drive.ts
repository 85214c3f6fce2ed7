// While the drive is full, nothing that the user changes is kept. A notice says so until there is room again.
import { on } from '../events.ts';
import { isDriveFull } from '../stores/copy.ts';
import { endToast, toast, WHOLE_RUN_MS } from '../ui/toast.ts';

const LOOK_AGAIN_MS = 5000;

const NOTICE = 'The drive with your library is full. Until there is room on it again, nothing you change here is kept.';

let looking: ReturnType<typeof setInterval> | undefined;

function lookAgain() {
  if (isDriveFull()) return;
  clearInterval(looking);
  looking = undefined;
  endToast(NOTICE);
}

function tellDriveFull() {
  if (looking) return;
  looking = setInterval(lookAgain, LOOK_AGAIN_MS);
  toast(NOTICE, WHOLE_RUN_MS);
}

/** A drive that fills up later is noticed when the page next stores something. */
export function watchDrive() {
  on('driveFull', tellDriveFull);
  if (isDriveFull()) tellDriveFull();
}
