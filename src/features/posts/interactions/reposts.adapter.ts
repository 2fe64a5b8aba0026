import { createHeldCommand } from '#core/data/heldCommand.ts';
import type { IsCurrent } from '#core/data/currency.ts';
import { actingAs, type PostScope, viewingAs } from '#core/identity/actingScope.ts';
import type { PostService } from '../adapter/postService.records.ts';
import type { RepostState } from '../adapter/replies.records.ts';

interface RepostPress {
  service: PostService;
  scope: PostScope;
  /** Always the original: a repost is not reposted itself. */
  postId: string;
  /** What the person saw when they pressed; null when it was not known. */
  shown: boolean | null;
  /** An earlier press may have been carried out: find out, and do no more. */
  isUnsure: boolean;
  /** The person agreed that what others wrote under the repost goes with it. */
  hasAgreed: boolean;
  isCurrent: IsCurrent;
}

type RepostEnd =
  | { readonly end: 'done' | 'read'; readonly state: RepostState }
  | { readonly end: 'failed' | 'unknown' | 'dropped' | 'asks' };

/** A repost has comments of its own, which are deleted with it. */
async function hasOthersWords({ service, scope }: RepostPress, repostId: string): Promise<boolean> {
  try {
    const page = await service.getComments({ ...viewingAs(scope), post_id: repostId });
    const isOwn = page.items.every(({ author_context_id: id }) => id === scope.contextId);
    return !isOwn || page.has_more === true;
  } catch {
    // Nobody knows: better asked in vain.
    return true;
  }
}

/**
 * A repost is a post of its own, so it must not be made or deleted by mistake: each press first reads
 * how things stand, and one whose outcome is unknown is never simply sent again.
 */
export async function pressRepost(press: RepostPress): Promise<RepostEnd> {
  const { service, postId, shown, isUnsure, isCurrent } = press;
  const of = { ...actingAs(press.scope), post_id: postId };
  const now = await service.getRepostState(of).catch(() => null);
  if (!isCurrent()) return { end: 'dropped' };
  if (!now) return { end: isUnsure ? 'unknown' : 'failed' };
  const reposted = !(shown ?? now.reposted);
  if (isUnsure) return { end: 'read', state: now };
  if (now.reposted === reposted) return { end: 'done', state: now };
  if (now.repost && !press.hasAgreed) {
    const asks = await hasOthersWords(press, now.repost.id);
    if (!isCurrent()) return { end: 'dropped' };
    if (asks) return { end: 'asks' };
  }

  const command = createHeldCommand({
    send: (command: typeof of & { reposted: boolean }) => service.toggleRepost(command),
    isCurrent,
  });
  const outcome = await command.give({ ...of, reposted });
  if (outcome.end === 'done') return { end: 'done', state: outcome.reply };
  return { end: outcome.end === 'dropped' ? 'dropped' : 'unknown' };
}
