// The twelve game launchers that the hub knows.

export interface LauncherDefinition {
  id: string;
  name: string;
  /** The short caption. */
  label: string;
  logo: string;
  brand: string;
  /** The link that opens the launcher; one without is started by its program. */
  protocol?: string;
  /** The Store application that the shell opens. */
  aumid?: string;
  exeName: string;
  /** Its program while it runs, where that is another one. */
  runsAs?: string;
  /** Parts of its names among the installed programs. */
  regNames: string[];
  /** Where it usually lies below a program folder. */
  paths: string[];
}

/** In the order in which they are shown. */
export const LAUNCHERS: readonly LauncherDefinition[] = [
  {
    id: 'steam',
    name: 'Steam',
    label: 'STEAM',
    logo: 'shop-steam.svg',
    brand: '#66c0f4',
    protocol: 'steam://open/library',
    exeName: 'steam.exe',
    regNames: ['steam'],
    paths: ['Steam\\steam.exe'],
  },
  {
    id: 'gog',
    name: 'GOG Galaxy',
    label: 'GOG',
    logo: 'shop-gogdotcom.svg',
    brand: '#b45cff',
    protocol: 'goggalaxy://',
    exeName: 'GalaxyClient.exe',
    regNames: ['gog galaxy'],
    paths: ['GOG Galaxy\\GalaxyClient.exe'],
  },
  {
    id: 'epic',
    name: 'Epic',
    label: 'EPIC',
    logo: 'shop-epicgames.svg',
    brand: '#e8e8e8',
    protocol: 'com.epicgames.launcher://',
    exeName: 'EpicGamesLauncher.exe',
    regNames: ['epic games launcher'],
    paths: [
      'Epic Games\\Launcher\\Portal\\Binaries\\Win32\\EpicGamesLauncher.exe',
      'Epic Games\\Launcher\\Portal\\Binaries\\Win64\\EpicGamesLauncher.exe',
    ],
  },
  {
    id: 'ea',
    name: 'EA App',
    label: 'EA',
    logo: 'shop-ea.svg',
    brand: '#ff4747',
    exeName: 'EADesktop.exe',
    regNames: ['ea app', 'ea desktop', 'electronic arts'],
    paths: ['Electronic Arts\\EA Desktop\\EA Desktop\\EADesktop.exe'],
  },
  {
    id: 'xbox',
    name: 'Xbox app',
    label: 'XBOX',
    logo: 'shop-xbox.svg',
    brand: '#107c10',
    aumid: 'Microsoft.GamingApp_8wekyb3d8bbwe!Microsoft.Xbox.App',
    exeName: '',
    regNames: [],
    paths: [],
  },
  {
    id: 'amazon',
    name: 'Amazon Games',
    label: 'AMAZON',
    logo: 'launcher-amazon.svg',
    brand: '#ff9900',
    exeName: 'Amazon Games.exe',
    regNames: ['amazon games'],
    paths: ['Amazon Games\\Amazon Games.exe', 'Amazon Games\\App\\Amazon Games.exe'],
  },
  {
    id: 'itch',
    name: 'itch.io',
    label: 'ITCH.IO',
    logo: 'launcher-itch.svg',
    brand: '#fa5c5c',
    exeName: 'itch.exe',
    regNames: ['itch'],
    paths: ['itch\\itch.exe'],
  },
  {
    id: 'battlenet',
    name: 'Battle.net',
    label: 'BATTLENET',
    logo: 'launcher-battlenet.svg',
    brand: '#00b4ff',
    protocol: 'battlenet://',
    exeName: 'Battle.net.exe',
    regNames: ['battle.net'],
    paths: ['Battle.net\\Battle.net.exe'],
  },
  {
    id: 'ubisoft',
    name: 'Ubisoft Connect',
    label: 'UBISOFT',
    logo: 'shop-ubisoft.svg',
    brand: '#8ec9ff',
    protocol: 'uplay://',
    exeName: 'UbisoftConnect.exe',
    runsAs: 'upc.exe',
    regNames: ['ubisoft connect', 'uplay'],
    paths: ['Ubisoft\\Ubisoft Game Launcher\\UbisoftConnect.exe'],
  },
  {
    id: 'rockstar',
    name: 'Rockstar Games Launcher',
    label: 'ROCKSTAR',
    logo: 'launcher-rockstar.svg',
    brand: '#fcaf17',
    exeName: 'Launcher.exe',
    regNames: ['rockstar games launcher', 'rockstar games'],
    paths: ['Rockstar Games\\Launcher\\Launcher.exe'],
  },
  {
    id: 'riot',
    name: 'Riot Client',
    label: 'RIOT',
    logo: 'launcher-riot.svg',
    brand: '#eb0029',
    protocol: 'riotclient://',
    exeName: 'RiotClientServices.exe',
    regNames: ['riot client'],
    paths: ['Riot Games\\Riot Client\\RiotClientServices.exe'],
  },
  {
    id: 'psremote',
    name: 'PS Remote Play',
    label: 'PS REMOTE PLAY',
    logo: 'launcher-playstation.svg',
    brand: '#0070d1',
    exeName: 'RemotePlay.exe',
    regNames: ['ps remote play', 'ps4 remote play'],
    paths: ['Sony\\PS Remote Play\\RemotePlay.exe', 'Sony\\PS4 Remote Play\\RemotePlay.exe'],
  },
];
