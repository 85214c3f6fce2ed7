// The achievements that every made-up game has, and which of them the player has earned.

const TEXTS: [name: string, description: string][] = [
  ['First Footfall', 'Leave the first village behind.'],
  ['Ember Keeper', 'Carry a flame for a whole night.'],
  ['Crown of Lichen', 'Sit where the old king sat.'],
  ['Leaf by Leaf', 'Collect forty leaves, none of them twice.'],
  ['Over the Ridge', 'See the far side of the mountains.'],
  ['Seen and Unseen', 'Walk through the market without being noticed.'],
  ['The Root Key', 'Open the door that grew shut.'],
  ['Blunt Edge', 'Win a fight without drawing anything sharp.'],
  ['Moonlit Mile', 'Travel a mile by moonlight only.'],
  ['Heart of Amber', 'Find what the resin kept.'],
  ['Barkskin', 'Take no harm for a whole day.'],
  ['Patience', 'Wait.'],
  ['Seven Springs', 'Drink from all seven.'],
  ['Kindled', 'Light every beacon in one night.'],
  ['No Path Home', 'Lose the map on purpose.'],
  ['Greenwake', 'Plant the last seed.'],
  ['The Long Climb', 'Reach the top without resting.'],
  ['He Looked Back', ''],
  ['Old Doors', 'Knock on every one.'],
  ['Thornless', 'Cross the brambles unhurt.'],
  ['Night Walker', 'Sleep by day for a week.'],
  ['Last Light', ''],
  ['Unbroken', 'Finish without a single repair.'],
  ['Slow Hours', 'Spend an evening doing nothing.'],
];

export const achievementsOf = (appid: number) =>
  TEXTS.map(([name, description], index) => {
    const number = (value: number) => String(value + 1).padStart(2, '0');
    // The old addresses that Steam still gives, though no image server has them any more.
    const picture = `http://media.steampowered.com/steamcommunity/public/images/apps/${appid}/ach-${number(index % 12)}`;
    return {
      api: `ACH_${number(index)}`,
      name,
      description,
      icon: `${picture}.jpg`,
      gray: `${picture}-gray.jpg`,
      // Three in eight, so that every game shows both kinds.
      unlockedAt: index % 8 < 3 ? 1_765_000_000 + index * 86_400 : 0,
    };
  });
