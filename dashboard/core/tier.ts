// How strong the machine is, decided once in the page's head. Readers take a missing record for a strong machine.

export interface PerfTierInfo {
  tier: 'strong' | 'weak';
  /** What the user pinned in page storage; "" for nothing. */
  forced: string;
  /** 0 when the engine does not tell. */
  cores: number;
  /** GB; 0 when the engine does not tell. */
  deviceMemory: number;
  /** "" without a 3D context. */
  renderer: string;
  software: boolean;
  integrated: boolean;
}

export const perfTierInfo = () => (globalThis as { __perfTierInfo?: PerfTierInfo }).__perfTierInfo;

export const isWeakMachine = () => perfTierInfo()?.tier === 'weak';
