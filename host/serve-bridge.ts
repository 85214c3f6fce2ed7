// Answers the dashboard's calls with one table of handlers.
import type { Member } from '../bridge/contract.ts';
import { DESKTOP, type HostHandlers } from '../bridge/desktop.ts';
import { diagReason, messageOf } from '../common/words.ts';
import type { ShellWindow } from '../platform/platform.ts';
import type { StorageHandOff } from './page/storage.ts';
import type { HostParts } from './parts.ts';

type Handler = (sent: unknown, from: ShellWindow) => unknown;

interface ServingParts extends Pick<HostParts, 'platform' | 'mainDiag'> {
  storage: StorageHandOff;
}

export function serveBridge({ platform, mainDiag, storage }: ServingParts, handlers: HostHandlers) {
  /** Failures cross as values: whatever a handler still throws becomes one here. */
  const guarded =
    (name: string, handler: Handler): Handler =>
    async (sent, from) => {
      try {
        return storage.answerInstead(name, from) ?? (await handler(sent, from));
      } catch (error) {
        mainDiag('app', `${name} failed: ${diagReason(error)}`);
        return { ok: false, error: messageOf(error) };
      }
    };

  for (const [name, { kind }] of Object.entries<Member>(DESKTOP)) {
    const handler = handlers[name as keyof HostHandlers] as Handler;
    if (kind === 'request') platform.bridge.answer(name, guarded(name, handler));
    if (kind === 'read') platform.bridge.answerBlocking(name, handler);
    if (kind === 'notice') platform.bridge.onNotice(name, handler);
  }
}
