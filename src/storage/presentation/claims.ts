/** Whose saved screens may be shown, for each set of services. */
export interface PresentationClaim {
  readonly accountId: string | null;
  readonly blocked: boolean;
}

const claims = new WeakMap<object, PresentationClaim>();

/** From now on nothing saved for this account may be painted. */
export function blockPresentationClaim(services: object, accountId: string | null): void {
  claims.set(services, { accountId, blocked: true });
}

export function currentPresentationClaim(services: object): PresentationClaim | null {
  return claims.get(services) ?? null;
}
