import { createHeldCommand } from '#core/data/heldCommand.ts';
import type { IsCurrent } from '#core/data/currency.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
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
  isCurrent: IsCurrent;
}

type RepostEnd =
  | { readonly end: 'done' | 'read'; readonly state: RepostState }
  | { readonly end: 'failed' | 'unknown' | 'dropped' };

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

  const command = createHeldCommand({
    send: (command: typeof of & { reposted: boolean }) => service.toggleRepost(command),
    isCurrent,
  });
  const outcome = await command.give({ ...of, reposted });
  if (outcome.end === 'done') return { end: 'done', state: outcome.reply };
  return { end: outcome.end === 'dropped' ? 'dropped' : 'unknown' };
}
