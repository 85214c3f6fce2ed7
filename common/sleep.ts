/** Even without a time, whatever else waits gets its turn first. */
export const sleep = (ms = 0) => new Promise<void>(resume => setTimeout(resume, ms));
