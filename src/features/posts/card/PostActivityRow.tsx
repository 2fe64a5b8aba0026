/*
 * Shows recent activity on a post one item at a time and moves on every 6.5 seconds while the row
 * is on screen. The items are read from the post, useRotation supplies a growing turn and a ref
 * callback that watches the row, and the turn picks the item. Each step fades the old content out
 * before the state changes, and the new content is mounted under a new key.
 */
import { type RefCallback, useCallback, useState } from 'react';
import { isMotionWelcome } from '#core/page/motion.ts';
import { watchOnScreen } from '#core/page/onScreen.ts';
import { cx } from '#ui/cx.ts';
import { PersonIcon } from '#ui/icons.ts';
import { portraitFit } from '#ui/marks/portraitFit.ts';
import {
  activityAvatarUrl,
  activityText,
  activityVerb,
  readActivityItems,
} from '../activity/activity.records.ts';
import type { PostRecord } from '../adapter/post.records.ts';

const turnEvery = 6500;

async function fadeOut(row: HTMLElement): Promise<void> {
  // Where the element or animate is missing, the await passes at once and the turn still advances.
  // The forwards fill keeps the old content invisible until React replaces it.
  const fade = row.firstElementChild?.animate?.(
    { opacity: 0, translate: '0 -3px' },
    { duration: 180, easing: 'cubic-bezier(.4,0,1,1)', fill: 'forwards' },
  );
  await fade?.finished;
}

/** Counts up while somebody sees the row and does not mind that it moves. Other items start at 0. */
function useRotation(items: readonly { id: string }[]): [number, RefCallback<HTMLElement>] {
  // A string compares by value, so a new array with the same ids restarts nothing. A single item
  // gives null, and then no timer is set.
  const ids = items.length > 1 ? items.map(({ id }) => id).join() : null;
  const [last, setLast] = useState({ ids, turn: 0 });
  const watch = useCallback(
    (row: HTMLElement | null) => {
      if (!row || !ids) return;
      let timer = 0;
      const advance = () => {
        // Asked at every tick, so a changed preference takes effect without a new timer.
        if (!isMotionWelcome()) return;
        // The turn is stored with the ids it counted for. If the list changes during the fade, the
        // stored ids are the old ones and the new list still starts at 0; its first own step then
        // stores 1.
        void fadeOut(row).then(() =>
          setLast((now) => ({ ids, turn: now.ids === ids ? now.turn + 1 : 1 })),
        );
      };
      const leave = watchOnScreen(row, ({ isIntersecting }) => {
        // Clears before it sets, so two reports of being on screen do not leave two timers
        // running.
        clearInterval(timer);
        if (isIntersecting) timer = window.setInterval(advance, turnEvery);
      });
      // React calls this cleanup when the row is removed or when new ids make a new callback.
      return () => {
        clearInterval(timer);
        leave();
      };
    },
    [ids],
  );
  return [last.ids === ids ? last.turn : 0, watch];
}

interface PostActivityRowProps {
  post: PostRecord;
  /** Over the lower edge of a picture, or in a line of its own. */
  presentation?: 'row' | 'photo';
}

/** Who liked, commented or reposted the post lately, one after the other. */
export function PostActivityRow({ post, presentation = 'row' }: PostActivityRowProps) {
  const items = readActivityItems(post);
  const [turn, watch] = useRotation(items);
  // The turn is not wrapped when it is counted: with 3 items turn 4 picks index 1. With none, the
  // remainder is NaN and the item undefined, which the check below catches.
  const item = items[turn % items.length];
  const isPhoto = presentation === 'photo';
  // The line keeps its place: what comes and goes would move the controls below it.
  if (!item) return isPhoto ? null : <div aria-hidden className="ql-post-activity-row" />;
  const avatar = activityAvatarUrl(item);
  return (
    <div
      ref={watch}
      data-post-activity-presentation={isPhoto ? 'photo' : undefined}
      data-post-activity-kind={item.kind}
      className={cx(
        'ql-post-activity-row',
        isPhoto ? 'ql-post-activity-row--photo pointer-events-none' : 'ql-post-content',
      )}
    >
      <div key={`${turn} ${item.id}`} className="ql-post-activity-row__content">
        <span className="relative grid size-6 shrink-0 place-items-center overflow-hidden rounded-full bg-sunken text-muted">
          <PersonIcon className="size-3.5" />
          {avatar && (
            <img
              src={avatar}
              alt=""
              loading="lazy"
              decoding="async"
              referrerPolicy="no-referrer"
              className={cx('absolute inset-0 size-full', portraitFit(item.actor.context_type))}
              onError={({ currentTarget }) => {
                // Uncovers the person icon that lies beneath the picture.
                currentTarget.hidden = true;
              }}
            />
          )}
        </span>
        <span
          title={activityText(item)}
          className={cx('line-clamp-2 min-w-0', isPhoto && 'ql-post-activity-photo-text')}
        >
          <b className="font-semibold">{item.actor.name}</b> {activityVerb(item)}
          {item.kind === 'comment' && ` ${item.text}`}
        </span>
      </div>
    </div>
  );
}
