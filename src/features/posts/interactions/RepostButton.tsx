/*
 * Reposts a post or takes the repost back, and shows what is known of it meanwhile. RepostButton
 * settles which post and which scope a press is for; RepostControl keeps the state of the last
 * press on top of what the post says. A press marks itself busy, awaits pressRepost, and then each
 * outcome either stores a new state, marks it unsure or restores the earlier one. While it is
 * unsure, the next press is sent with isUnsure set.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { buildPostScope, type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { isActingRole } from '#core/identity/scope.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { cx } from '#ui/cx.ts';
import { RepostIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { PostCount } from '../counts/PostCount.tsx';
import { invalidateFeedScope, legacyPostService } from '../feed/feedQueries.adapter.ts';
import { patchPost } from '../feed/postPatch.adapter.ts';
import { pressRepost } from './reposts.adapter.ts';
import { useSinceRead } from './useSinceRead.ts';

interface RepostButtonProps {
  post: PostRecord;
  currentUser?: AccountRecord | null;
  service?: PostService;
}

const removal = {
  title: 'Rimuovere il repost?',
  text: 'Vengono eliminati anche i commenti che altri hanno scritto sotto il repost. L’azione è definitiva.',
  confirm: 'Rimuovi repost',
  tone: 'red',
} as const;

interface Since {
  busy: boolean;
  /** Whether the last press was carried out is not known: the next one finds out. */
  isUnsure: boolean;
  reposted?: boolean | null;
  reposts_count?: number | null;
}

export function RepostButton(props: RepostButtonProps) {
  const { post, currentUser } = props;
  const { user, activeContext } = useUserContext();
  const scope = buildPostScope(user, activeContext);
  // A repost stands for its original: for a post 'b' that reposts 'a', the count and the command
  // are about 'a'.
  const target = post.original_post_id ?? post.id;
  // The signed-in account must be the one the scope acts for, in a role that may act. If both ids
  // are missing they compare equal, but scope is null then and the button is disabled all the
  // same.
  const canRepost = scope?.accountId === currentUser?.id && isActingRole(activeContext.role);
  // The key remounts the control for another context or target, so no state of a press carries
  // over, and the unmounting ends a press still on its way.
  return (
    <RepostControl
      key={postScopeKey(scope, target)}
      {...props}
      target={target}
      scope={canRepost ? scope : null}
    />
  );
}

type ControlProps = RepostButtonProps & { target: string; scope: PostScope | null };

function RepostControl({ post, service = legacyPostService, target, scope }: ControlProps) {
  const client = useQueryClient();
  const read = { reposted: post.reposted, reposts_count: post.reposts_count };
  // The toast asked for a press that only looks. After a re-read, that press must not undo the repost.
  const [since, setSince] = useSinceRead<Since>(
    JSON.stringify(read),
    (last) => last.busy || last.isUnsure,
  );
  const { busy, isUnsure } = since ?? { busy: false, isUnsure: false };
  // When unsure, neither the state nor the count is shown, since either may be out of date.
  // Otherwise the outcome of the last press covers what was read.
  const shown: Partial<Since> = isUnsure ? {} : { ...read, ...since };
  // A press ends with its button, or it would repost as a context that was left.
  const leavePress = useRef<() => void>(null);
  useEffect(() => () => leavePress.current?.(), []);

  async function press(hasAgreed = false): Promise<void> {
    // This busy belongs to the render in which the press began. The second call, after the
    // confirmation, therefore gets past it, although the state was set to busy in between.
    if (busy || !scope) return;
    setSince({ ...shown, busy: true, isUnsure });
    let isCurrent = true;
    // Leaving the page or the button ends the press as unsure, not as failed: the command may have
    // reached the backend already.
    const leave = () => {
      isCurrent = false;
      setSince({ busy: false, isUnsure: true });
    };
    leavePress.current = leave;
    document.addEventListener('visibilitychange', leave, { once: true });
    const result = await pressRepost({
      service,
      scope,
      postId: target,
      shown: shown.reposted ?? null,
      isUnsure,
      hasAgreed,
      // A function, so that pressRepost can see a leave that happens after the call.
      isCurrent: () => isCurrent,
    });
    // Otherwise a later change of tabs would turn a settled press into an unsure one.
    document.removeEventListener('visibilitychange', leave);

    // Results that carry a state are the settled ones. They clear the doubt, and the cached post
    // is patched with the same values that the button shows.
    if ('state' in result) {
      const { reposted, reposts_count } = result.state;
      setSince({ busy: false, isUnsure: false, reposted, reposts_count });
      patchPost(client, scope, target, { reposted, reposts_count });
      // The state was only looked up and no repost made or removed, so the feeds stay as they are
      // and no success is announced.
      if (result.end === 'read') return;
      // The repost itself is a post more, or one less.
      invalidateFeedScope(client, scope, target);
      toast.success(reposted ? 'Post ripostato' : 'Repost rimosso');
    } else if (result.end === 'unknown') {
      setSince({ busy: false, isUnsure: true });
      toast.error('Esito da verificare. Tocca Repost per aggiornare lo stato.');
    } else if (result.end === 'failed') {
      // Since is the value from before the press, so this takes back the busy mark and shows what
      // stood there earlier.
      setSince(since);
      toast.error('Repost non disponibile');
    } else if (result.end === 'asks') {
      setSince(since);
      // Removal takes two rounds: the first comes back with 'asks', and after consent the same
      // press runs again with hasAgreed set. If it is declined, the button is already back as it
      // was.
      if (await confirm(removal)) await press(true);
    }
  }

  const isOn = shown.reposted === true;
  const label = isUnsure ? 'Verifica esito repost' : isOn ? 'Rimuovi repost' : 'Riposta';
  const hint = isUnsure ? 'Verifica lo stato prima di riprovare' : undefined;
  // Only a missing scope disables the button for real. While busy it is merely marked so, and
  // press itself returns early.
  return (
    <button
      type="button"
      data-retry={isUnsure || undefined}
      aria-label={label}
      title={scope ? hint : 'Repost non disponibile'}
      disabled={!scope}
      aria-busy={busy}
      aria-disabled={busy}
      className={cx('ql-press ql-post-action-counted active:scale-85', isOn && 'text-accent')}
      onClick={(event) => {
        event.stopPropagation();
        void press();
      }}
    >
      <RepostIcon className={cx('transition-[rotate] duration-300', isOn && 'rotate-360')} />
      <PostCount value={shown.reposts_count ?? null} scopeKey={target} />
    </button>
  );
}
