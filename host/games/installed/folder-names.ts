/** Folders of launchers and publishers, which are never a game themselves. */
export const GAMES_FOLDER_LAUNCHER_NAMES: ReadonlySet<string> = new Set(
  (
    'riotgames battlenet ubisoftgamelauncher epicgames steam goggalaxy eagames eaapp xboxgames rockstargames ' +
    'amazongames itchio playnite minecraftlauncher riotclient ea ubisoft ubisoftconnect eadesktop origin ' +
    'epicgameslauncher blizzard'
  ).split(' '),
);
