/*
 * Draws the editor for a new or existing post and joins its parts. PostComposer only picks the key
 * under which the editor lives; the editor makes one composer object, and the photo and publishing
 * hooks and the pieces on screen all work on that. Text, settings and errors therefore have one
 * source. The main button either resumes a parked draft or publishes, and a separate confirmation
 * covers the repeat of an earlier send.
 */
import { Suspense, useRef } from 'react';
import { objectKey } from '#core/data/keyedRuns.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { useComposerKeyboardFit } from '#core/page/keyboardFit.ts';
import { maxPostLength } from '#features/posts/adapter/commands.records.ts';
import { ComposerContainer } from '#features/posts/home/HomeLayout.tsx';
import { usePostServices } from '#features/posts/services/PostServicesContext.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { useTextLimit } from '#ui/forms/FieldLine.tsx';
import { useFitToText } from '#ui/forms/useFitToText.ts';
import { Confirm } from '#ui/overlays/Confirm.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { PhotoCropDialog } from '../pieces/PhotoCropDialog.tsx';
import { type MentionCommand, PostMentionInput } from '../pieces/PostMentionInput.tsx';
import { ComposerHead } from './ComposerHead.tsx';
import { ComposerImages } from './ComposerImages.tsx';
import { ComposerPlace } from './ComposerPlace.tsx';
import { ComposerPoll } from './ComposerPoll.tsx';
import { ComposerToolbar } from './ComposerToolbar.tsx';
import { type PostComposerProps, useComposer } from './useComposer.ts';
import { usePhotos } from './usePhotos.ts';
import { usePublish } from './usePublish.ts';

/**
 * Where a post is written, published and edited. Another author, workflow or post gets a new editor,
 * so that a late crop or reply has nowhere to land.
 */
export function PostComposer(props: PostComposerProps) {
  const { context_type, context_id } = useUserContext().activeContext;
  const { currentUser, postWorkflow, editPost } = props;
  // A change in any part gives another key, and React then drops the old editor with its state and
  // refs. A missing part joins as empty text, so a new post's key ends in "|" and differs from
  // that of an edited post.
  const owner = [currentUser?.id, context_type, context_id, objectKey(postWorkflow), editPost?.id];
  return <Editor key={owner.join('|')} {...props} />;
}

function Editor(props: PostComposerProps) {
  const { isModal, viewportBound, postWorkflow, draftNotice } = props;
  // Call this once per editor and hand the result on: a second call would not be the object that
  // photos and publishing work on.
  const composer = useComposer(props);
  const { scope, content, settings, isBusy, isAllowed, error } = composer;
  const photos = usePhotos(composer);
  const publishing = usePublish(composer);
  const services = usePostServices();
  // Without a workflow there are no mentions, even if a service was passed. With one, the service
  // from the properties goes before that of the page.
  const mentionService = postWorkflow && (props.mentionService ?? services?.mentionService);
  const text = useRef<HTMLTextAreaElement>(null);
  // Links two siblings: the text input puts its command here, and the toolbar's mention button
  // calls open on it.
  const mention = useRef<MentionCommand>(null);
  // The refs and handlers belong to fixed places below: fieldRef and the handlers to the block
  // with text and place, reserveRef to the empty element that ends the body.
  const { fieldRef, reserveRef, ...focusHandlers } = useComposerKeyboardFit({
    viewportBound,
    enabled: scope !== null && !composer.isHalted,
    canEdit: isAllowed,
  });
  // Depends on the content and not on typing, so text that arrives from a draft counts too.
  useFitToText(text, content);
  // Used in three places: control goes on the field, line under it, and isTooLong disables the
  // button. A parked draft can still be resumed when too long, because that press does not
  // publish.
  const limit = useTextLimit(content, maxPostLength);

  // While a photo is being cropped, a press on the main button does nothing, so the post cannot go
  // out in the middle of a crop. A locked draft makes the text read-only, while a busy composer
  // disables it.
  return (
    <ComposerContainer
      isModal={isModal}
      viewportBound={viewportBound}
      id={viewportBound ? 'vesk-composer-editor' : undefined}
    >
      {props.draftExitPrompt}
      <div
        {...(viewportBound && { 'data-composer-scroll-region': '', 'data-editor-body': '' })}
        className={cx(
          'px-3.5 pt-2 pb-3',
          viewportBound && '@container-size min-h-0 grow overflow-y-auto overscroll-contain',
        )}
      >
        <ComposerHead
          composer={composer}
          onAudience={(privacy) => {
            // The origin matters as much as the value: picking the audience that was already shown
            // turns a default into a choice, and publishing stops asking for it.
            composer.change({ privacy, privacyOrigin: 'explicit' });
            // Only the request for an audience is settled by this choice. Another error, such as a
            // bad link, has to stay.
            if (publishing.needsAudience) composer.setError(null);
          }}
        />
        <div
          ref={fieldRef}
          {...focusHandlers}
          // In the page the toolbar follows, and should stay above the keyboard too.
          className={cx('scroll-mt-2', viewportBound ? 'scroll-mb-2' : 'scroll-mb-18')}
        >
          <PostMentionInput
            integrated
            {...limit.control}
            aria-label="Testo del post"
            placeholder="A cosa stai lavorando?"
            rows={1}
            className={cx('ql-composer-text', isModal && 'ql-composer-text-full')}
            inputRef={text}
            commandRef={mention}
            value={content}
            mentions={settings.mentions}
            service={mentionService}
            workflow={postWorkflow}
            scope={scope}
            canEdit={() => scope !== null && isAllowed()}
            disabled={isBusy}
            readOnly={props.draftLocked}
            onChange={(next, mentions) => {
              // The text is kept apart from the settings, hence two calls. Both are needed: the
              // mentions belong to this very text, and are matched against it when the post is
              // sent.
              composer.setContent(next);
              composer.change({ mentions });
            }}
          />
          <div className="my-1.5 empty:hidden">{limit.line}</div>
          <ComposerPlace composer={composer} />
        </div>
        <div className="mt-3 flex flex-col gap-3 empty:hidden">
          {!postWorkflow && settings.composerMode === 'ai' && props.legacy?.writingTools}
          <ComposerPoll composer={composer} />
          <ComposerImages
            composer={composer}
            progress={publishing.progress}
            onReframe={photos.reframe}
            onRemove={photos.remove}
          />
          {draftNotice && (
            <Note role="status" tone="amber" actions={props.draftNoticeAction}>
              {draftNotice}
            </Note>
          )}
          {error && <ErrorBox>{error}</ErrorBox>}
        </div>
        <div ref={reserveRef} />
      </div>
      <ComposerToolbar
        composer={composer}
        chooserRef={photos.chooserRef}
        onMention={mentionService && scope ? () => mention.current?.open() : null}
      >
        <Button
          data-retry={props.draftLocked || error !== null || undefined}
          variant="filled"
          size="sm"
          busy={isBusy}
          disabled={props.publishBlocked || !scope || (limit.isTooLong && !props.onResume)}
          onClick={() => (props.onResume ? props.onResume() : !photos.crop && publishing.publish())}
        >
          <span className={cx(isBusy && 'sr-only')}>
            {props.onResume ? 'Riprendi bozza' : publishing.label}
          </span>
        </Button>
      </ComposerToolbar>
      {photos.crop && <PhotoCropDialog {...photos.crop} />}
      <Suspense>
        <Confirm
          {...publishing.audienceRetry}
          title="Conferma il pubblico dell’invio"
          text="Questa bozza contiene un invio precedente da verificare. Conferma lo stesso pubblico per riprovare l’invio senza duplicarlo. Puoi cambiare il pubblico dal Post dopo la conferma del salvataggio."
          confirm={`Conferma invio a ${settings.privacy === 'public' ? 'Tutti' : 'Collegamenti'}`}
        />
      </Suspense>
    </ComposerContainer>
  );
}
