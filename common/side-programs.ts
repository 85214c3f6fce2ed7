// How the programs are named that lie beside a game or an app without being it. Names are flattened.

/** A trial or a server of its own often lies beside the whole game, and may be larger. */
export const isPartOfGame = (flatName: string) => /(?:trial|server|dedicated)$/.test(flatName);

export const SIDE_PROGRAM_PREFIXES = ['unins', 'uninstall'];

/** "update" and "launcher" are missing on purpose: some apps start through just those. */
export const SIDE_PROGRAM_WORDS = [
  'setup',
  'installer',
  'install',
  'vcredist',
  'dxsetup',
  'directx',
  'redist',
  'prereq',
  'crashreport',
  'crashhandler',
  'crashpad',
  'crashdump',
  'touchup',
  'cleanup',
  'repair',
  'troubleshoot',
  'diagnostic',
  'miniloader',
  'helper',
  'service',
  'agent',
  'daemon',
  'tray',
  'monitor',
  'config',
  'benchmark',
  'editor',
  'sdk',
];
