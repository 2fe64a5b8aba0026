import { createSnapshot } from '#core/data/snapshot.ts';

/** Something that was not sent, and that another try may still send. */
export interface WaitingOffer {
  text: string;
  /** Null while a try is on its way. */
  onRetry: (() => void) | null;
}

/**
 * They stay on every page until somebody closes them. No toasts: those all stay for as long as the mouse, or
 * the last tap, is on one of them.
 */
export const waitingOffers = createSnapshot<Readonly<Record<string, WaitingOffer>>>({});

export const showOffer = (id: string, offer: WaitingOffer) => waitingOffers.patch({ [id]: offer });

export function closeOffer(id: string): void {
  const { [id]: _closed, ...others } = waitingOffers.getSnapshot();
  waitingOffers.publish(others);
}
