// The local date and time for a file name.

export const twoDigits = (count: number) => String(count).padStart(2, '0');

/** For example "2026-03-03-0905". */
export function localStamp(now: Date): string {
  const [month, day, hour, minute] = [now.getMonth() + 1, now.getDate(), now.getHours(), now.getMinutes()].map(
    twoDigits,
  );
  return `${now.getFullYear()}-${month}-${day}-${hour}${minute}`;
}
