// What the pretend Steam keeps about its one account. A test changes it through `internet.remembered(pretendSteam)`.
import { PLAYER } from '../../../catalog.ts';

export interface Person {
  steamid: string;
  name: string;
  /** As Steam counts: 0 offline, 1 online, 2 busy, 3 away, 4 snooze, 5 trading, 6 looking to play. */
  state: number;
  /** The key of the game, and what it says of the player. */
  playing?: string;
  doing?: string;
  hasLobby?: boolean;
  isFavorite?: boolean;
  hidesGames?: boolean;
}

interface Attempt {
  /** When the phone says yes, or said it; a right code does so at once. */
  approvedAt: number;
  /** When the QR code was drawn up, in ms; none for a sign-in by password. */
  qrCodeFrom?: number;
}

export const PRETEND_LOGIN = { accountName: PLAYER.accountName, password: 'moss-and-lichen', guardCode: '7KQ2M' };

/** Steam's numbers for its guard kinds. */
export const GUARD = { none: 1, emailCode: 2, deviceCode: 3, deviceConfirmation: 4, machineToken: 6 };

export const personNumber = (index: number) => String(76561198000001000n + BigInt(index));
export const accountIdOf = (steamid: string) => Number(BigInt(steamid) - 76561197960265728n);

const people = (first: number, rows: Omit<Person, 'steamid'>[]): Person[] =>
  rows.map((row, index) => ({ steamid: personNumber(first + index), ...row }));

export const pretendSteam = () => ({
  /** As Steam keeps it: the sign-in page sends neither letters outside ASCII nor more than 64. */
  password: PRETEND_LOGIN.password,
  /** What a sign-in by password must pass. */
  guards: [GUARD.deviceCode],
  phoneApprovesAfterMs: 6000,
  /** Then Steam replaces the QR code, and the phone refuses the old one. */
  qrCodeLastsMs: 20_000,
  pollSeconds: 1,
  attempts: new Map<string, Attempt>(),
  wrongPasswords: 0,
  /** The user has signed out everywhere: no refresh token counts. */
  isRevoked: false,
  /** Cookies and access tokens from before this time no longer count. */
  sessionsValidFrom: 0,
  /** Until its PIN is typed, Steam refuses the account's own pages. */
  isFamilyViewLocked: false,
  /** Otherwise the Web API tells nobody of achievements and friends, not even the account's own key. */
  isProfilePublic: true,
  friends: people(0, [
    {
      name: 'Juno',
      state: 1,
      playing: 'orrery-drift',
      doing: 'Winding the third moon',
      hasLobby: true,
      isFavorite: true,
    },
    { name: 'Tobias', state: 1, playing: 'orrery-drift', doing: 'In the chart room' },
    { name: 'Okoro', state: 1, playing: 'halide-row' },
    { name: 'Wren', state: 1, isFavorite: true },
    { name: 'Ines', state: 2 },
    { name: 'Saoirse', state: 6, hidesGames: true },
    { name: 'Bastien', state: 3 },
    { name: 'Pim', state: 0 },
    { name: 'Lotte', state: 0 },
    { name: 'Marisol', state: 0 },
  ]),
  received: people(-10, [
    { name: 'Anouk', state: 1 },
    { name: 'Kit & Kaboodle', state: 0 },
  ]),
  sent: people(-5, [{ name: 'Dario', state: 0 }]),
  blocked: [] as Person[],
});

export type PretendSteam = ReturnType<typeof pretendSteam>;

export const everyone = ({ friends, received, sent }: PretendSteam): Person[] => [
  { steamid: PLAYER.steamId, name: PLAYER.name, state: 1 },
  ...friends,
  ...received,
  ...sent,
];
