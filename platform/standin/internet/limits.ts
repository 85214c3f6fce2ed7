// How often a made-up service answers one visitor.

export interface Limit {
  requests: number;
  withinMs: number;
}

/** Notes the request, unless it is one too many. `answeredAt` is what the service remembers of the earlier ones. */
export function isOneTooMany(answeredAt: number[], { requests, withinMs }: Limit): boolean {
  while (answeredAt[0] !== undefined && Date.now() - answeredAt[0] > withinMs) answeredAt.shift();
  if (answeredAt.length >= requests) return true;
  answeredAt.push(Date.now());
  return false;
}
