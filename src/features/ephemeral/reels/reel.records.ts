import { isSameContext, type ProfileTarget } from '#core/routing/paths.ts';
import type { FlashReelRecord } from '../runtime/ephemeralRuntime.records.ts';

export const reelViewerPageSize = 30;

export function reelAuthorContext(reel: FlashReelRecord): ProfileTarget | null {
  const { author_context_type: type, author_context_id: context_id } = reel;
  return context_id ? { context_type: type === 'company' ? type : 'worker', context_id } : null;
}

export const isOwnReel = (reel: FlashReelRecord, viewer: ProfileTarget): boolean =>
  isSameContext(reelAuthorContext(reel), viewer);

export const reelTitle = (reel: FlashReelRecord) =>
  reel.title || reel.main_skill || reel.category || 'Senza titolo';

/** What the author does, and what kind of author they are. */
export function reelAuthorLine({ author, author_context_type }: FlashReelRecord): string {
  const kind =
    author_context_type === 'company' ? 'Azienda' : author?.professional_label || 'Lavoratore';
  return author?.role && author.role !== kind ? `${author.role} · ${kind}` : kind;
}

export const reelLifecycleConfirmations = {
  archive: {
    title: 'Archivia Reel?',
    text: "Il Reel sparirà dal pubblico, ma potrai recuperarlo dall'archivio quando attiveremo la gestione completa.",
    confirm: 'Archivia',
  },
  delete: {
    title: 'Elimina Reel?',
    text: 'Il Reel viene eliminato per sempre, con i suoi commenti e like.',
    confirm: 'Elimina',
    tone: 'red',
  },
} as const;

export type ReelLifecycleAction = keyof typeof reelLifecycleConfirmations;
