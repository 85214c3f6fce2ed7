// The read-only roadmap board, shipped beside the host.
import type { Answer } from '../../bridge/contract.ts';
import type { RoadmapBoard, RoadmapItem } from '../../bridge/host.ts';
import { messageOf } from '../../common/words.ts';
import type { HostParts } from '../parts.ts';

const itemsOf = (list: unknown): RoadmapItem[] =>
  (Array.isArray(list) ? list : [])
    .filter(item => typeof item?.text === 'string' && item.text)
    .map(({ text, done }) => ({ text, done: Boolean(done) }));

export function createRoadmap({ platform, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) {
  let board: RoadmapBoard | undefined;

  function readBoard(): RoadmapBoard {
    let data: { bugs?: unknown; future?: unknown; ideas?: unknown } | null = null;
    try {
      data = JSON.parse(platform.appFiles.readText('roadmap-data.json'));
    } catch (error) {
      mainDiag('settings', `roadmap data unreadable, opening an empty board: ${messageOf(error)}`);
    }
    return { bugs: itemsOf(data?.bugs), future: itemsOf(data?.future), ideas: itemsOf(data?.ideas) };
  }

  return {
    roadmapGetState(): Answer<{ state: RoadmapBoard }> {
      board ??= readBoard();
      return { ok: true, state: board };
    },
  };
}
