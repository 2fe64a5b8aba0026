import { createListeners } from '#core/data/listeners.ts';

const changes = createListeners<void>('Own job changes');

/** `hints` for a screen that counts or lists one's own jobs and applications, and can be parked. */
export const watchOwnJobChanges = (onHint: () => void) => changes.subscribe(onHint);

/** Follows every such write, whatever its end: one whose reply was lost may have taken effect. */
export const tellOwnJobChange = () => changes.tell();
