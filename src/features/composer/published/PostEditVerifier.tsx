/*
 * Reads a published post again for the current account and context, and opens an editor only when
 * that reading allows it. The outer component requires a user and a scope; the inner one owns the
 * reader, derives the post and binds a draft to it. The target's intent then chooses between the
 * audience editor and the full one. Until a draft exists, a verification state supplies the
 * message, the retry and the way to close, and a refusal reported later by the audience editor
 * leads back to it.
 */
import { useEffect, useState } from 'react';
import { objectKey } from '#core/data/keyedRuns.ts';
import { useController } from '#core/hooks/useController.ts';
import { buildPostScope, type PostScope } from '#core/identity/actingScope.ts';
import { type AccountRecord, useAuth } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import {
  createPostDetailRuntime,
  type PostDetailSnapshot,
} from '#features/posts/activity/postDetail.controller.ts';
import type { PostServices } from '#features/posts/services/PostServicesContext.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import type { OverlayProps } from '#ui/overlays/overlay.ts';
import type { PostEditorDrafts, PostEditTarget } from '../drafts/editorDrafts.controller.ts';
import { draftOwnerKey } from '../drafts/postDraft.records.ts';
import { usePostDraftBinding } from '../drafts/usePostDraftBinding.ts';
import { PostEditDraftHost } from './PostEditDraftHost.tsx';
import { type EditVerificationState, mayEdit, verificationMessage } from './published.records.ts';
import { PublishedAudienceEditor } from './PublishedAudienceEditor.tsx';

interface PostEditVerifierProps extends Required<OverlayProps> {
  services: PostServices;
  drafts: PostEditorDrafts;
  target: PostEditTarget;
}

/** Reads the post again, and shows its draft only once the backend says that it may be edited. */
export default function PostEditVerifier(props: PostEditVerifierProps) {
  const { user, activeContext } = useUserContext();
  const { authGeneration } = useAuth();
  const scope = buildPostScope(user, activeContext);
  if (!user || !scope) return null;
  // Joined into one string, so a change of target, sign-in generation or context owner gives
  // another lifetime and with it a new reader.
  const lifetime = [objectKey(props.target), authGeneration, draftOwnerKey(activeContext)];
  return <Verifier {...props} user={user} scope={scope} lifetime={lifetime.join(' ')} />;
}

type Reader = ReturnType<typeof createPostDetailRuntime>;
type VerifierProps = PostEditVerifierProps & {
  user: AccountRecord;
  scope: PostScope;
  /** Another one verifies anew. */
  lifetime: string;
};

function Verifier({ services, drafts, target, user, scope, lifetime }: VerifierProps) {
  const { postId } = target;
  const audienceOnly = target.intent === 'audience';
  // Compares identity: a reading loses its claim as soon as the store holds another target, even
  // one for the same post.
  const isCurrent = () => drafts.getSnapshot() === target;
  const [read, reader] = useController<PostDetailSnapshot, Reader>(
    () => createPostDetailRuntime({ service: services.postService, scope, postId, isCurrent }),
    lifetime,
  );
  useEffect(() => {
    reader.setActive(true);
    void reader.refresh();
  }, [reader]);

  // Stored with the reader that was in use, so a refusal stops counting once a new reader arrives
  // and needs no reset.
  const [refusal, setRefusal] = useState<{ reader: Reader; status: number }>();
  const required = refusal?.reader === reader ? refusal.status : null;
  // A refusal hides the post even though the reader still has it, which also makes ready false for
  // the draft binding.
  const post = read.status === 'ready' && !required ? read.post : null;
  // A post that was read but may not be edited stays non-null with ready false; the code below
  // treats that as a final answer.
  const ready = post !== null && mayEdit(post, scope, audienceOnly);
  const draft = usePostDraftBinding({
    store: drafts.edit,
    workflow: services.postWorkflow,
    currentUser: user,
    original: post,
    ready,
    postId,
    audienceOnly,
  });

  const hasFailed = read.status === 'error';
  const reverify = (status: number) => drafts.reverifyEdit(target, status);
  // Kept, an attempt that can never succeed would come back before every other edit.
  const isHopeless = required
    ? [403, 404, 410].includes(required)
    : read.refused || (post !== null && !ready);
  // After a refusal, retrying goes through the store with the status; after a failed reading, it
  // repeats the reading. A post that may not be edited offers no retry, only closing.
  const verification: EditVerificationState = {
    message: verificationMessage(required, hasFailed || (post !== null && !ready)),
    retry: required ? () => reverify(required) : hasFailed ? reader.refresh : null,
    retryLabel: required ? 'Verifica di nuovo' : 'Riprova',
    // A refusal with 409 preserves the draft, while 403, 404 or 410 lets it go.
    close: () => void drafts.closeEdit(target, { preserveDraft: !isHopeless }),
  };

  // This editor is shown even without a draft, and then displays the verification inside its own
  // dialog.
  if (audienceOnly) {
    return (
      <PublishedAudienceEditor
        {...{ draft, scope, target }}
        verifiedRevision={post?.revision ?? 0}
        verification={draft ? null : verification}
        onClose={(options) => drafts.closeEdit(target, options)}
        onRequireVerification={(status) => setRefusal({ reader, status })}
      />
    );
  }
  if (!draft || !post) return <VerificationDialog {...verification} />;
  // Closing from here discards the edit, unlike closing the verification, which may preserve it.
  return (
    <PostEditDraftHost
      key={objectKey(draft)}
      {...{ draft, scope, post }}
      currentUser={user}
      workflow={services.mediaWorkflow}
      onClose={() => drafts.discardEdit(target)}
    />
  );
}

/**
 * Shown in place of the full editor while the draft or the post is missing; the retry button
 * appears only when there is something to retry.
 */
function VerificationDialog({ message, retry, retryLabel, close }: EditVerificationState) {
  return (
    <Dialog
      title="Verifica del post"
      header={<output className="block px-5 pt-6 text-center text-base">{message}</output>}
      onClose={close}
      footer={
        <>
          <Button onClick={close}>Chiudi</Button>
          {retry && (
            <Button data-retry variant="filled" onClick={retry}>
              {retryLabel}
            </Button>
          )}
        </>
      }
    />
  );
}
