/*
 * Draws the heart of a post with its count. FlagSwitch holds the state and sends the command; its
 * state passes through the render function into LikeControl, which draws the button. Beside it
 * stands a plain number on a profile visit, and elsewhere a second button that opens the list of
 * people.
 */
import { type ReactNode, Suspense, useState } from 'react';
import type { AccountRecord } from '#core/identity/auth.ts';
import { cx } from '#ui/cx.ts';
import { displayCount } from '#core/display/format.ts';
import { LikeIcon } from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { PostCount } from '../counts/PostCount.tsx';
import type { PostVisit } from '../services/postVisit.records.ts';
import { feedEvents } from '../feed/feedEvents.controller.ts';
import { legacyPostService } from '../feed/feedQueries.adapter.ts';
import { FlagSwitch, type FlagState } from './FlagSwitch.tsx';
import { likes } from './postFlags.adapter.ts';

/**
 * The import runs on demand, so a feed full of hearts does not need the code of the sheet.
 */
const LikesSheet = lazyOverlay(() => import('./LikesSheet.tsx'));

interface LikeButtonProps {
  post: PostRecord;
  currentUser?: AccountRecord | null;
  service?: PostService;
  /** On a profile, whose visitors see no list of who likes a post. */
  visit?: PostVisit | null;
}

/**
 * FlagSwitch compares the label of a remedy with the repeat text to know a command whose answer
 * was lost. It has to differ from the label of its other remedy, 'Aggiorna post'.
 */
const texts = {
  unknown: 'Stato like non disponibile',
  failed: "Errore nell'aggiornare il like",
  repeat: 'Riprova lo stesso like',
};
/**
 * Takes the place of toggle when nobody is signed in, so the checks inside FlagSwitch are not
 * reached and nothing is sent.
 */
const askToSignIn = () => toast.error('Devi essere autenticato per mettere like');

export function LikeButton(props: LikeButtonProps) {
  // A service given directly wins over that of the visit, and the legacy one serves when neither
  // is there.
  const { post, currentUser, visit, service = visit?.service ?? legacyPostService } = props;
  const tellOthers = (liked: boolean) => {
    // Runs once the backend has confirmed the change, with the value it ended on. A like taken
    // back emits nothing.
    if (liked) feedEvents.emit({ type: 'INTERACTION', post: { id: post.id, tags: post.tags } });
  };
  return (
    <FlagSwitch flag={likes} {...{ post, service, visit, texts }} onDone={tellOthers}>
      {(state) => (
        <LikeControl {...state} toggle={currentUser ? state.toggle : askToSignIn}>
          {visit ? (
            <span className="tabular-nums">{displayCount(state.likes)}</span>
          ) : (
            <LikesButton post={post} service={service}>
              <PostCount value={state.likes} scopeKey={post.id} />
            </LikesButton>
          )}
        </LikeControl>
      )}
    </FlagSwitch>
  );
}

interface LikeControlProps extends FlagState {
  /** The count at its side. */
  children: ReactNode;
}

/**
 * A resting heart is marked with aria-disabled and not disabled, because a press must still reach
 * toggle: that is where a reader is told why nothing happens.
 */
function LikeControl({ isOn, isResting, toggle, children }: LikeControlProps) {
  return (
    <span className="ql-post-like">
      <button
        type="button"
        aria-label={isOn ? 'Rimuovi like' : 'Metti like'}
        aria-disabled={isResting}
        className="ql-press active:scale-85"
        onClick={toggle}
      >
        <LikeIcon className={cx('ql-post-heart', isOn && 'scale-120 fill-current text-accent')} />
      </button>
      {children}
    </span>
  );
}

/** The number of likes, which opens the list of who they are from. */
function LikesButton(props: { post: PostRecord; service: PostService; children: ReactNode }) {
  // Null means never opened, and then the sheet is not mounted at all. The first press sets true,
  // closing sets false, and from then on the sheet stays mounted and follows its open prop.
  const [open, setOpen] = useState<boolean | null>(null);
  return (
    <>
      <button
        type="button"
        aria-label="Mostra persone a cui piace"
        className="ql-press"
        onClick={(event) => {
          // The button lies inside the post, whose own press handler would otherwise run too.
          event.stopPropagation();
          setOpen(true);
        }}
      >
        {props.children}
      </button>
      {open !== null && (
        // What is pressed in the sheet is no press on the post below it.
        <span role="presentation" onClick={(event) => event.stopPropagation()}>
          <Suspense>
            <LikesSheet
              postId={props.post.id}
              service={props.service}
              open={open}
              onClose={() => setOpen(false)}
            />
          </Suspense>
        </span>
      )}
    </>
  );
}
