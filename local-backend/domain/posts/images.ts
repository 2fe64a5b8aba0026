import type { Asset } from '../../core/media.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';

/** Images of posts and of comments come the same way. */
export const imagePurpose = 'post';
export const imageTypes = ['image/jpeg', 'image/png', 'image/webp'];
export const maxImageBytes = 10 * 1024 * 1024;

/** Under which name a post or comment keeps its images; it ends with the author's id. */
export const keeperOf = (kind: 'post' | 'post_comment', id: string, authorId: string) =>
  `${kind}:${id}:${authorId}`;

/** An image that the account sent and did not discard. */
export function findSentImage(
  { db, account }: Pick<Tools, 'db'> & { account: Account },
  by: 'id' | 'request_id',
  id: string,
): Asset | undefined {
  const sql = `SELECT * FROM media_asset WHERE account_id = ? AND purpose = ? AND ${by} = ?`;
  return db.get<Asset>(sql, account.id, imagePurpose, id);
}

/** Nobody uses the images of others: only those just sent, and those that are `there` already. */
export function requireImages(
  call: Pick<Tools, 'db'> & { account: Account },
  ids: readonly string[],
  there: readonly string[] = [],
): void {
  for (const id of ids) {
    if (!there.includes(id) && !findSentImage(call, 'id', id)) refuse(404, 'image_not_available');
  }
}
