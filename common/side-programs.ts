// How the programs are named that lie beside a game or an app without being it. Names are flattened.

/** It often lies beside the whole game, and is larger. */
export const isTrial = (flatName: string) => flatName.endsWith('trial');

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
