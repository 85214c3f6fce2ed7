// How the programs are named that lie beside a game or an app without being it. All names here are bare ones.
import { bareName } from './names.ts';

/** A trial or a server of its own often lies beside the whole game, and may be larger. */
export const isPartOfGame = (name: string) => /(?:trial|server|dedicated)$/.test(name);

export const SIDE_PROGRAM_PREFIXES = ['unins', 'uninstall'];

/** In the languages whose words the English ones below do not match. */
const UNINSTALLERS_AND_SETTINGS = [
  ...['удалить', 'удаление', 'деинстал', 'установ', 'настройк'],
  ...['卸载', '卸載', '安装', '安裝', '设置', '設置', '設定'],
  ...['インストール', 'セットアップ', 'コンフィグ'],
  ...['제거', '설치', '설정'],
  ...['einstellungen', 'paramètres'],
].map(bareName);

/** Cheats and translations. The English "trainer" is missing on purpose: whole programs are called so. */
const ADDED_BY_PLAYERS = ['修改器', '补丁', '補丁', 'трейнер', 'русификатор', '트레이너', '한글패치'].map(bareName);

/** "update" and "launcher" are missing on purpose: some apps start through just those. */
export const SIDE_PROGRAM_WORDS = [
  'setup',
  'instal', // also "desinstalar"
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
  ...UNINSTALLERS_AND_SETTINGS,
  ...ADDED_BY_PLAYERS,
];
