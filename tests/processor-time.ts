/** The milliseconds that some work costs the processor: unlike its duration, they hold while the machine is busy. */
export function processorMs(work: () => unknown): number {
  const before = process.cpuUsage();
  work();
  return process.cpuUsage(before).user / 1000;
}
