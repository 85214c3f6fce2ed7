// What the makers of the made-up games announce.

interface Announcement {
  /**
   * Plain text, as is `text`: nothing here escapes it, so whoever puts it into markup has to do
   * that.
   */
  title: string;
  /** How long ago; every start of the stand-in is a fresh day. */
  daysAgo: number;
  /**
   * One or more paragraphs, parted by a blank line. A heading in brackets, such as `[ALL ROOMS]`,
   * stands as a paragraph of its own.
   */
  text: string;
}

/**
 * Each sentence starts in lower case because `ROOM_BY_ROOM` puts "Room 1: " or the like before it.
 * The rooms take the sentences in turn: Room 1 gets the first, Room 4 the last, and Room 5 the
 * first again. With 150 rooms that makes 37 full rounds, and Rooms 149 and 150 take the first two
 * once more. The list must not be empty, or the remainder would be no number and each room would
 * read "undefined".
 */
const FIXES = [
  'the drawbridge no longer closes on the last soldier in the row, who has written to thank us.',
  'cavalry now walks around the carpet’s fringe, where it used to stumble and lose its place in the line.',
  'dust gathers at a third of its old speed, and a unit that is swept away comes back after the battle.',
  'the cat casts a shadow again, so that you know she is coming before your scouts do.',
];
/** Studios list every change, below headings in brackets: such a post runs to thousands of words. */
const ROOM_BY_ROOM = Array.from({ length: 150 }, (_, room) => `Room ${room + 1}: ${FIXES[room % FIXES.length]}`);

/**
 * The key comes first and may stand in several rows, one for each post of that game. Nothing sorts
 * the rows later, so the order written here is the order a reader gets: within one game the newest
 * post has to stand first, as with 10 before 24 days for `tin-halberd`. Between games the order
 * does not matter to `announcementsOf`.
 */
const rows: [key: string, daysAgo: number, title: string, text: string][] = [
  [
    'paper-lantern-heist',
    1,
    'Festival Night: a free district and forty new rooftops',
    `The river quarter opens its gates for the lantern festival. From tonight every player can walk its three bridges, its two markets and the one street nobody will admit to living on.

Forty rooftops were built for it, each with its own slope and its own way of betraying you. Clay rings, slate slides, and bamboo bends just far enough to be polite. The tea house has a glass roof. We are sorry about the tea house.

The market never closes, so neither do its guards. Their captain has read your letters and knows which hand you write with. She walks the same route every night, unless you were seen, in which case she walks yours.

The update is free and waits for you in your library. Bring soft shoes.`,
  ],
  [
    'paper-lantern-heist',
    33,
    'Patch 1.4: quieter paper, louder dogs',
    'Paper walls now muffle what they should. The dogs have noticed you noticing them.',
  ],
  [
    'orrery-drift',
    3,
    'The Outer Ring: nine moons and one that should not be there',
    'Charts now reach past the gas giant. New orbits, a slower engine for patient pilots, and a signal that repeats every eleven minutes.',
  ],
  [
    'orrery-drift',
    41,
    'Clockwork care: a repair bench for every ship',
    'Springs wear out, and now you can see which. The bench fits behind the map table.',
  ],
  [
    'corsa-velmora',
    5,
    'Night traffic: rain, reflections and a longer tunnel',
    'The coast road learns what weather is. Wet asphalt has its own grip, and the tunnel finally has an end worth driving to.',
  ],
  [
    'last-orchardist',
    7,
    'A harvest for two: share an orchard with a friend',
    'Rows can now be split between neighbours. Ladders, baskets and blame are shared fairly.',
  ],
  [
    'mossgiant',
    8,
    'Patch 1.8: smoother paths, softer rain',
    'Footing on wet stone was rebuilt from the ground up, the map remembers where you sat down, and rain now falls through the leaves.',
  ],
  [
    'glacier-choir',
    9,
    'The Night Chorale: four new songs in the ice',
    'The longest night of the year brings four new songs, a frozen organ you can climb into, and an echo that answers in harmony when you are patient.',
  ],
  [
    'saltquill-reach',
    10,
    'Tidewater charts and a crew that argues back',
    'Your first mate has opinions about the weather now, and about you. Seven coves were drawn again from real tide tables.',
  ],
  [
    'tin-halberd',
    10,
    'Patch 4.0.2',
    ['The visor no longer squeaks. We liked it, but our neighbours did not.', '[ALL ROOMS]', ...ROOM_BY_ROOM].join(
      '\n\n',
    ),
  ],
  [
    'tin-halberd',
    24,
    'The Attic Campaign is here',
    'Twelve battles between the suitcases, and a moth that takes sides.',
  ],
  [
    'scorchvane',
    12,
    'Season of Glass: the desert after the fire',
    'Where the storm passed, the sand melted. Ride carefully: it cuts, and it sings.',
  ],
  [
    'halide-row',
    15,
    'Developer notes: how to hide a person in a photograph',
    'Look at the windows first. Then look at what the windows look at.',
  ],
  [
    'kite-and-cinder',
    18,
    'Photo mode, and a wind that poses with you',
    'Hold the string, hold your breath, press the button.',
  ],
  [
    'ninefold-garden',
    21,
    'The tenth gate was never a gate',
    'Seventeen of you found it. The rest of you can now ask for a hint.',
  ],
  [
    'benthic-lullaby',
    26,
    'A warmer light for colder water',
    'The lantern got a second wick. Some things down there would rather it had not.',
  ],
  [
    'rustwake-convoy',
    30,
    'Truck of the month: the one that would not start',
    'It starts now. It also complains, in three languages.',
  ],
];

/**
 * Compares the whole key, capitals included, and keeps the order of the rows. `orrery-drift` gives
 * two posts, of 3 and 41 days ago; a key without rows gives an empty list, not an error. The key
 * itself is left out of the result. Each call builds a new list with new objects, so a caller may
 * sort or change them without touching the table.
 */
export const announcementsOf = (key: string): Announcement[] =>
  rows.filter(([of]) => of === key).map(([, daysAgo, title, text]) => ({ daysAgo, title, text }));
