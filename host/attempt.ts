/** For steps the hub can do without: a failure changes nothing. */
export function attempt(step: () => void) {
  try {
    step();
  } catch {
    // the next step does not need it
  }
}
