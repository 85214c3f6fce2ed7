// Hears what the user does before any element can hide it. Clicks and keys that the page makes itself do not count.

export function onRealInput<Type extends keyof WindowEventMap>(
  type: Type,
  listener: (event: WindowEventMap[Type]) => void,
  { passive = true } = {},
) {
  addEventListener(type, event => event.isTrusted && listener(event), { capture: true, passive });
}
