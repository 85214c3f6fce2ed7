// The order of released versions. Unlike the order of version folders, it puts a prerelease before its release.

const isNumeric = (identifier: string) => /^\d+$/.test(identifier);

function partsOf(version: string) {
  const [core = '', ...rest] = version.replace(/^v/, '').split('-');
  return {
    core: core.split('.').map(part => Number(part) || 0),
    prerelease: rest.length ? rest.join('-').split('.') : null,
  };
}

function compareNumbers(one = 0, other = 0) {
  return one - other;
}

/** What is missing is lowest, then come numbers, then words by their character codes. */
function compareIdentifiers(one?: string, other?: string) {
  if (one === undefined || other === undefined) return one === undefined ? -1 : 1;
  if (isNumeric(one) && isNumeric(other)) return Number(one) - Number(other);
  if (isNumeric(one) !== isNumeric(other)) return isNumeric(one) ? -1 : 1;
  return Number(one > other) - Number(one < other);
}

const firstDifference = <Part>(one: Part[], other: Part[], compare: (one?: Part, other?: Part) => number) =>
  Array.from({ length: Math.max(one.length, other.length) }, (_, at) => compare(one[at], other[at])).find(Boolean) ?? 0;

/** Negative when the first is lower, positive when it is higher. */
export function compareVersions(first: string, second: string): number {
  const [one, other] = [partsOf(first), partsOf(second)];
  const byCore = firstDifference(one.core, other.core, compareNumbers);
  if (byCore) return byCore;
  if (!one.prerelease || !other.prerelease) return Number(!one.prerelease) - Number(!other.prerelease);
  return firstDifference(one.prerelease, other.prerelease, compareIdentifiers);
}
