// Hands web links to the user's own browser; every other kind of link stays where it is.
import type { Answer } from '../../bridge/contract.ts';
import { isWebAddress } from '../../common/urls.ts';
import { messageOf } from '../../common/words.ts';
import type { HostParts } from '../parts.ts';

export const createOpenExternal = ({ platform }: Pick<HostParts, 'platform'>) => ({
  async openExternal({ url }: { url: string }): Promise<Answer> {
    if (!isWebAddress(String(url))) {
      return { ok: false, error: 'Only web links can be opened in the browser.' };
    }
    try {
      await platform.system.openLink(String(url));
      return { ok: true };
    } catch (error) {
      return { ok: false, error: messageOf(error) };
    }
  },
});
