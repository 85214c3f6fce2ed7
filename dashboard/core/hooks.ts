// Page globals that let someone outside read the page's state or drive a feature; nothing of the page needs them.

export const exposeHooks = (hooks: Record<`__${string}`, unknown>) => Object.assign(globalThis, hooks);
