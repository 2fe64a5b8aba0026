/*
 * Holds the rules and Italian texts for changing a published post: who may edit it, what a failed
 * save tells the user, what an audience patch contains and whether a draft differs from its post.
 * The functions are handed the draft snapshot, post or scope and keep no state of their own. Image
 * addresses are stripped from a draft and later looked up again by image id, so the two image
 * functions at the end belong together.
 */
import { codeError } from '#core/data/errors.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { editedContent } from '../drafts/draftState.records.ts';
import { sameDraftValue } from '../drafts/draftValues.records.ts';
import type { ComposerImage, PostDraftSnapshot } from '../drafts/postDraft.records.ts';
import {
  type Audience,
  isAudience,
  type UpdatePostCommand,
} from '../workflow/postWorkflow.records.ts';

/** What stands in the editor's place until the post is verified. */
export interface EditVerificationState {
  message: string;
  retry: (() => unknown) | null;
  retryLabel: string;
  close(): void;
}

/** Of a repost only the audience can change. */
export const mayEdit = (post: PostRecord, scope: PostScope, audienceOnly: boolean) =>
  post.can_edit === true &&
  'status' in post &&
  post.status === 'approved' &&
  post.author_context_type === scope.contextType &&
  post.author_context_id === scope.contextId &&
  (audienceOnly || (!post.original_post_id && !post._incomplete));

/** `required` is the status of a save after which the post must be verified again. */
export function verificationMessage(required: number | null, isRefused: boolean): string {
  // 409 has to come first: it is truthy as well and would otherwise get the text about a lost
  // permission.
  if (required === 409) {
    return 'Il salvataggio precedente potrebbe essere già riuscito. Verifica di nuovo il Post prima di procedere.';
  }
  // Null and 0 both pass this test by, so a failure without a status does not claim that a right
  // was lost.
  if (required) {
    return 'Il server non consente più la modifica: la sessione, il permesso o il Post devono essere verificati di nuovo. Il tentativo precedente resta conservato.';
  }
  return isRefused
    ? 'Impossibile verificare il permesso di modificare questo post. La bozza non viene mostrata.'
    : 'Verifica del post…';
}

/** Why the backend refused a change of audience for good. */
export const lostRightTexts: Partial<Record<number, string>> = {
  401: 'La sessione non è più verificata. Verifica di nuovo il Post prima di riprovare.',
  403: 'Non hai più il permesso di modificare questo Post. Serve una nuova verifica.',
  404: 'Il Post non è più disponibile. Serve una nuova verifica.',
  410: 'Il Post non è più disponibile. Serve una nuova verifica.',
};

/**
 * Serves the statuses that have no entry in `lostRightTexts`. A failure without a status arrives
 * as 0 and ends, like a 500, in the text that offers to repeat the same change.
 */
export function audienceFailureText(status: number): string {
  if (status === 400 || status === 413) {
    return 'Il server ha rifiutato i dati del Post. Chiudi e verifica il Post prima di riprovare.';
  }
  return status === 409
    ? 'Il Post è cambiato. Chiudi e riaprilo per scegliere sul Post aggiornato.'
    : 'Il salvataggio non è confermato. Riprova per verificare la stessa modifica.';
}

export function buildAudiencePatch(
  { original, metadata: { privacy } }: PostDraftSnapshot,
  scope: PostScope,
): UpdatePostCommand {
  // Thrown while the command is being built, so a draft without an original or without a valid
  // audience sends no request.
  if (!original || !isAudience(privacy)) throw codeError('POST_AUDIENCE_DRAFT_REQUIRED');
  // Besides the acting context, the post and its revision, privacy is the one thing sent. The
  // revision is the one the draft was made from, not a newer one, so a post changed meanwhile can
  // be recognised.
  return {
    ...actingAs(scope),
    post_id: original.id,
    expected_revision: original.revision,
    privacy,
  };
}

export const REPOST_AUDIENCE_NOTICE =
  'È un Post ripubblicato: conta anche il pubblico del Post originale. ';

export const usualExplanation =
  'Restano valide la privacy del profilo e le protezioni dei contenuti originali ripubblicati; i blocchi continuano a essere rispettati.';

/**
 * A null audience is treated like any other that is not private. A hidden profile matters for a
 * worker alone: a company gets the usual text even when `isProfileHidden` is true.
 */
export function audienceExplanation(
  audience: Audience | null,
  { contextType }: PostScope,
  isProfileHidden: boolean,
): string {
  if (audience === 'private') {
    return contextType === 'company'
      ? 'Il Post resta riservato al profilo aziendale e al team autorizzato.'
      : 'Questo Post resta visibile solo a te.';
  }
  return contextType === 'worker' && isProfileHidden
    ? 'Il profilo non è pubblico: questo Post lo vedono soltanto i tuoi collegamenti.'
    : usualExplanation;
}

/** Whether closing the editor would lose something. */
export function isChanged(state: PostDraftSnapshot, post: PostRecord): boolean {
  const { original, content, images, metadata } = state;
  // Without an original there is nothing to compare with, so closing counts as losing nothing.
  if (!original) return false;
  const before = editedContent(original, post);
  // `pollEditing` is fixed at false, so whether the poll editor happens to be open has no
  // influence on the answer.
  const now = { content, images, metadata: { ...metadata, pollEditing: false } };
  return Object.entries(now).some(
    ([name, value]) => !sameDraftValue(value, before[name as keyof typeof now]),
  );
}

/**
 * Undoes `withoutAddresses`: published images get their address from `media` by id, while images
 * not yet published pass through untouched.
 */
export const withAddresses = (
  images: readonly ComposerImage[],
  media: readonly { id: string; url: string }[],
): readonly ComposerImage[] =>
  images.map((image) => {
    if (!image.existing) return image;
    // An image that `media` does not list is kept instead of dropped, so the number and order of
    // images stay as they were.
    const url = media.find(({ id }) => id === image.id)?.url ?? '';
    return { ...image, url, previewUrl: url };
  });

/** Addresses expire, so a draft keeps only the ids of published images. */
export const withoutAddresses = (images: readonly ComposerImage[]): readonly ComposerImage[] =>
  images.map((image) =>
    image.existing ? { id: image.id, order: image.order, existing: true } : image,
  );
