import type { ActiveContext } from '#core/identity/scope.ts';

type Actor = Pick<ActiveContext, 'context_type' | 'displayName'>;

/**
 * A company has one set of conversations for its whole team, so what one deletes is gone for all.
 * Null for whoever deletes for themselves alone.
 */
function teamQuestion({ context_type, displayName }: Actor, title: string, what: string) {
  if (context_type !== 'company') return null;
  const company = displayName || 'l’azienda';
  return {
    title: `${title} per ${company}?`,
    text: `${what} per tutto il team di ${company}, non solo per te. L’altra parte conserverà i suoi messaggi.`,
    confirm: 'Elimina per l’azienda',
    tone: 'red' as const,
  };
}

export const messageDeletionQuestion = (actor: Actor) =>
  teamQuestion(actor, 'Eliminare il messaggio', 'Il messaggio sparirà');

export const chatDeletionQuestion = (actor: Actor) =>
  teamQuestion(actor, 'Eliminare la conversazione', 'La cronologia sparirà');
