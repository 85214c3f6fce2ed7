// A process that hands over ends a moment later, so that its last answer still reaches the page.
import { attempt } from '../../common/attempt.ts';
import type { Platform } from '../../platform/platform.ts';

export const quitAfter = ({ app, clock }: Platform, ms: number) =>
  void clock.sleep(ms).then(() => attempt(() => app.quit()));
