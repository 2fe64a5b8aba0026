import type { PostRecord } from '../adapter/post.records.ts';

/** Whom a post is labelled with, also when it came without its author's card. */
export function postAuthorOf(post: Omit<PostRecord, 'original_post'>): {
  readonly context_type: 'worker' | 'company';
  readonly context_id: string;
  readonly name?: string | null;
  readonly alias?: string | null;
  readonly avatar?: string | null;
  readonly avatar_asset_id?: string | null;
  readonly label?: string | null;
} {
  const { author_context_type: context_type, author_context_id: context_id } = post;
  const usual = context_type === 'company' ? 'Azienda' : 'Professionista';
  return post._author ?? { context_type, context_id, name: post.creator_full_name || usual };
}
