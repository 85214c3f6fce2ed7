/** For steps that may fail without harm: answers what the step gives, or `otherwise` when it throws. */
export function attempt<Value>(step: () => Value): Value | undefined;
export function attempt<Value>(step: () => Value, otherwise: Value): Value;
export function attempt<Value>(step: () => Value, otherwise?: Value) {
  try {
    return step();
  } catch {
    return otherwise;
  }
}
