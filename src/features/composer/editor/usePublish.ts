/*
 * Turns a press of the publish button into one create or update, sent through the workflow or,
 * without one, through the legacy composer. `publish` checks profile and audience, builds the
 * fields and announces the start, which the caller may veto. `run` then has `send` do the sending,
 * and settles what comes back: feed, message, callbacks and closing. An outcome that is no longer
 * wanted is dropped without a word.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { errorCode, errorStatus, isPostMentionUnavailableError } from '#core/data/errors.ts';
import { offlineText } from '#core/data/refusals.ts';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import { type UserContextValue, useUserContext } from '#core/identity/userContext.ts';
import { mentionGoneText } from '#features/posts/adapter/mentions.records.ts';
import { useWhenHidden } from '#features/posts/card/useWhenHidden.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { composerError } from '../pieces/photo.records.ts';
import type { Audience, PostFields } from '../workflow/postWorkflow.records.ts';
import { postFieldsOf } from './composer.records.ts';
import type { Composer } from './useComposer.ts';

const texts = {
  noProfile: 'Seleziona un profilo prima di pubblicare',
  confirmAudience: 'Apri il pubblico del Post e conferma la tua scelta prima di pubblicare.',
  otherAudience:
    'Impossibile verificare il pubblico dell’invio precedente. Chiudi e verifica la bozza prima di riprovare.',
  retired: 'Il profilo attivo è cambiato. Riprova dal profilo corretto.',
  signedOut: 'Accedi prima di pubblicare il post.',
  noPost: 'Risposta Post non valida. Verifica il post prima di riprovare.',
  conflict:
    'Il post è cambiato. La bozza è conservata: copia le tue modifiche, chiudi e riapri il post aggiornato.',
  editFailed: 'Salvataggio non riuscito. La bozza è conservata: riprova.',
  createFailed: 'Errore durante la pubblicazione. Riprova.',
  createFailedElsewhere: 'Il post non risulta pubblicato. Lo ritrovi in Home, pronto da riprovare.',
};

/** A post begins as its author's own: whoever greets everybody must see that nobody reads it yet. */
const published = {
  private: 'Post pubblicato: lo vedi solo tu.',
  team: 'Post pubblicato: lo vede solo il team.',
  paused: 'Post pubblicato: lo vede solo il team. L’azienda è in pausa.',
  followers: 'Post pubblicato: lo vedono i tuoi collegamenti.',
  hidden: 'Post pubblicato: lo vedono i tuoi collegamenti. Il profilo non è pubblico.',
  public: 'Post pubblicato: lo vedono tutti.',
  /** Not every backend says whether a company pauses. */
  unknown: 'Post pubblicato.',
};

/** An audience reaches no further than its author. */
function reachOf(
  audience: Audience,
  { contextType, contextId }: PostScope,
  { workerProfile, companies }: UserContextValue,
): keyof typeof published {
  // A company's private post is its team's whatever the company's state. For the other audiences
  // the state decides: 'public' gives 'public' when active, 'paused' with another state and
  // 'unknown' with none.
  if (contextType === 'company') {
    if (audience === 'private') return 'team';
    const state = companies.find(({ id }) => id === contextId)?.lifecycle_state;
    if (!state) return 'unknown';
    return state === 'active' ? audience : 'paused';
  }
  // Only an explicit false hides: a profile that is absent or lacks the flag leaves 'public' as it
  // is.
  return audience === 'public' && workerProfile?.is_public === false ? 'hidden' : audience;
}

/** Null where the message is only a code. */
function sentenceOf(error: unknown): string | null {
  const message = error instanceof Error ? error.message : '';
  return message && message !== errorCode(error) ? message : null;
}

/** The publish button's action. Whatever stops or fails it leaves the draft as it is. */
export function usePublish(composer: Composer) {
  const { props, scope, settings, requestId, setError } = composer;
  const { postWorkflow: workflow, editPost, draftLocked, commandPrivacy } = props;
  const queryClient = useQueryClient();
  const contexts = useUserContext();
  const isShown = useIsShown();
  const latest = useStable({
    // A bound draft knows by itself whether its publish is still wanted, even behind a hidden page.
    isWanted: () => props.canComplete?.() ?? (isShown.current && props.canPublish?.() !== false),
    onPublishingChange: (isPublishing: boolean) => props.onPublishingChange?.(isPublishing),
  });
  // A ref, because a second press before the next render would still read the old state and send
  // twice.
  const isRunning = useRef(false);
  // Filled on the legacy route alone, and emptied after each run.
  const [progress, setProgress] = useState<Record<number, number>>({});

  // Others see a post only after its author has chosen so: a default is no such choice. What is published has
  // its audience, unless an unsaved change came back that leaves it in doubt.
  const isUnchosen =
    Boolean(workflow) &&
    settings.privacy !== 'private' &&
    (editPost ? settings.privacyOrigin === 'auto' : settings.privacyOrigin !== 'explicit');
  const needsAudience = isUnchosen && !draftLocked;
  // With a locked draft the audience can no longer be corrected, so a retry is offered only when
  // the command's audience is the one shown. Sent as 'public' and shown as 'public', it gets a
  // key; shown as 'followers', it gets none and `publish` refuses.
  const retryKey =
    isUnchosen && draftLocked && commandPrivacy === settings.privacy && props.postRequestId
      ? `${requestId} ${commandPrivacy}`
      : null;
  const [asked, setAsked] = useState<string | null>(null);
  // The question belongs to one request and one audience; when either changes, it closes during
  // this render, before an answer could count for another send.
  if (asked !== null && asked !== retryKey) setAsked(null);
  useWhenHidden(() => setAsked(null));

  async function send(fields: PostFields, scope: PostScope, assertCurrent: () => void) {
    if (!workflow) {
      if (!props.legacy) throw composerError('Pubblicazione non disponibile.');
      const onProgress = (position: number, percent: number) =>
        setProgress((all) => ({ ...all, [position]: percent }));
      return props.legacy.publish(fields, { scope, assertCurrent, onProgress });
    }
    if (!props.currentUser) throw composerError(texts.signedOut);
    if (!navigator.onLine) throw composerError(offlineText);
    // An update names the revision it was written against, so that a newer one can be refused with
    // 409. A create carries the request id, which a failure here leaves unchanged, so a retry goes
    // out under the same id.
    const { post } = await (editPost
      ? workflow.update(
          { ...fields, post_id: editPost.id, expected_revision: editPost.revision! },
          { assertCurrent },
        )
      : workflow.create({ ...fields, request_id: requestId }, { assertCurrent }));
    if (!post?.id) throw composerError(texts.noPost);
    return post;
  }

  async function run(fields: PostFields, scope: PostScope): Promise<void> {
    try {
      const post = await send(fields, scope, () => {
        if (!latest.isWanted()) throw composerError(texts.retired);
      });
      if (!latest.isWanted()) return;
      // Only the legacy route can give null here, as `send` throws on a workflow's answer without
      // an id. The draft is then cleared all the same, but no message or callback follows.
      if (post) invalidateFeedScope(queryClient, scope, post.id);
      if (!editPost) composer.clear();
      // On a phone the feed begins below the viewport: all one would see is the text vanishing.
      if (post && !editPost) toast.success(published[reachOf(fields.privacy, scope, contexts)]);
      // This callback has to come before the closing: the edit modal notes the saved post in it,
      // and then ignores the close until the run has ended.
      if (post) (editPost ? props.onEditSaved : props.onPostCreated)?.(post);
      if (editPost || props.isModal) props.onOpenChange?.(false);
    } catch (error) {
      if (!latest.isWanted()) return;
      if (workflow && editPost && errorStatus(error) === 409) {
        invalidateFeedScope(queryClient, scope, editPost.id);
        setError(texts.conflict);
        return;
      }
      const text = isPostMentionUnavailableError(error)
        ? mentionGoneText
        : (sentenceOf(error) ?? (editPost ? texts.editFailed : texts.createFailed));
      // Behind another page this composer has gone, and the next one knows of no failure.
      if (isShown.current) setError(text);
      else toast.error(editPost ? text : texts.createFailedElsewhere);
    }
  }

  // The gates stand in order: an audience still open to change must be confirmed first, a locked
  // one needs its retry key, and with a key the author is asked once. Nothing is marked as running
  // until all are passed.
  async function publish(isAudienceConfirmed = false): Promise<void> {
    if (isRunning.current || props.publishBlocked || props.canPublish?.() === false) return;
    if (!scope) return setError(texts.noProfile);
    if (needsAudience) return setError(texts.confirmAudience);
    if (isUnchosen && !retryKey) return setError(texts.otherAudience);
    if (isUnchosen && !isAudienceConfirmed) return setAsked(retryKey);
    setAsked(null);

    let fields: PostFields | null;
    try {
      fields = postFieldsOf(composer, actingAs(scope), editPost);
    } catch (error) {
      return setError(sentenceOf(error));
    }
    // The start is announced before any state changes, so a veto leaves nothing to undo. Only
    // false is a veto; a callback that returns nothing lets the send go on.
    if (!fields || latest.onPublishingChange(true) === false) return;
    isRunning.current = true;
    composer.setPublishing(true);
    setError(null);
    // `run` handles a failed send itself, so the release below follows success and failure alike.
    await run(fields, scope);
    isRunning.current = false;
    latest.onPublishingChange(false);
    composer.setPublishing(false);
    setProgress({});
  }

  const usual = needsAudience ? 'Conferma pubblico' : editPost ? 'Salva' : 'Pubblica';
  return {
    publish: () => void publish(),
    label: draftLocked ? 'Riprova' : usual,
    needsAudience,
    progress,
    /** Repeating an unconfirmed send whose audience the author never chose asks first. */
    audienceRetry: {
      open: asked !== null,
      // Goes through all the gates again with just the question waived, so an audience or profile
      // that changed meanwhile still stops it.
      onConfirm: () => void publish(true),
      onClose: () => setAsked(null),
    },
  };
}
