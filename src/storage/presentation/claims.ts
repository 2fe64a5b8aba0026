import { createListeners, type Listeners } from '#core/data/listeners.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { PreparedPage } from './presentation.records.ts';

/** Whose saved screens may be shown. */
export interface PresentationClaim {
  readonly accountId: string | null;
  /** Both null where nothing may be shown. */
  readonly contextType: ContextType | null;
  readonly contextId: string | null;
  /** The shell that made the claim is mounted. */
  live: boolean;
  /** Pages that can be drawn without waiting, by domain and key. */
  preparedPages: ReadonlyMap<string, PreparedPage>;
}

interface Register {
  claim: PresentationClaim | null;
  listeners: Listeners<void>;
}

const registers = new WeakMap<object, Register>();

function registerOf(services: object): Register {
  const known = registers.get(services);
  if (known) return known;
  const made = { claim: null, listeners: createListeners<void>('presentation claim') };
  registers.set(services, made);
  return made;
}

export const currentPresentationClaim = (services: object) => registerOf(services).claim;

export const subscribePresentationClaim = (services: object, listener: () => void) =>
  registerOf(services).listeners.subscribe(listener);

export const notifyPresentationClaim = (services: object) => registerOf(services).listeners.tell();

/** A shell is mounted; the returned function says that it is gone. */
export function setPresentationClaim(services: object, claim: PresentationClaim): () => void {
  registerOf(services).claim = claim;
  claim.live = true;
  notifyPresentationClaim(services);
  return () => {
    claim.live = false;
    notifyPresentationClaim(services);
  };
}

/** From now on nothing saved for this account may be painted. */
export function blockPresentationClaim(services: object, accountId: string | null): void {
  const register = registerOf(services);
  const { claim } = register;
  if (claim?.accountId === accountId && !claim.contextType) return;
  register.claim = {
    accountId,
    contextType: null,
    contextId: null,
    live: false,
    preparedPages: new Map(),
  };
  notifyPresentationClaim(services);
}
