/*
 * Describes in types alone what callers may put into commands about posts, comments, reports and
 * moderation. `Named` makes optional pairs of context type and context id under a prefix, and the
 * shapes for actors, viewers and authors are combined from it. Nothing here exists at run time, so
 * values still have to be checked where a command is read.
 */
import type { ContextType } from '#core/identity/scope.ts';
import type { PostMention } from './mentions.records.ts';
import type { PostPollQuestion } from './post.records.ts';

/** Who acts or looks on; names of the same thing must agree. */
export type Named<Prefix extends string> = { [Name in `${Prefix}context_type`]?: ContextType } & {
  [Name in `${Prefix}context_id`]?: string;
};
/**
 * `Role` adds a prefix to the two that are there anyway: `Actor<'author_'>` allows `context_id`,
 * `actor_context_id` and `author_context_id`, and the default `never` leaves the first two.
 */
export type Actor<Role extends string = never> = Named<'' | 'actor_' | Role>;
export type Viewer = Named<'viewer_'>;

export interface Page {
  limit?: number;
  /** The last page's `next_cursor`, as it came. */
  cursor?: unknown;
}
export interface OfPost {
  post_id: string;
}
/**
 * At least one of the ids must be given; a single shape with both optional would accept neither.
 */
export type PostRef = { post_id: string; id?: string } | { post_id?: string; id: string };
export interface ImageRef extends OfPost, Viewer {
  id: string;
  /** Instead of a viewer, on the moderators' screens. */
  moderation?: true;
}

export interface PostPatch {
  content?: string;
  privacy?: string;
  location?: string | null;
  external_link?: string | null;
  media_ids?: readonly string[];
  poll?: PostPollQuestion | null;
  mentions?: readonly PostMention[];
}
export type Author = Actor<'author_'>;
/**
 * The key must be written even where its value is null or undefined, so forgetting the revision is
 * a type error.
 */
export type Revised = PostRef & { expected_revision: number | null | undefined };

export interface FeedCommand extends Page, Viewer, Named<'' | 'author_'> {
  /** Later pages are asked for by cursor. */
  offset?: 0;
  feed_mode?: 'community' | 'following';
  collection?: 'saved' | 'hidden' | 'liked';
  activity_preview?: true;
}

export type Report<Id extends string> = Actor<'reporter_'> & { [Name in Id]?: string } & {
  reason?: string;
  details?: string;
};

export interface ModerationDecision {
  target?: 'post' | 'report';
  expected_revision: number;
  expected_content_revision?: number;
  decision_reason?: string;
  command_id?: string;
  expected_account_id?: string;
}

export interface NewComment extends Author, OfPost {
  client_id: string;
  content: string;
  parent_id?: string | null;
  mentions?: readonly (PostMention | string)[];
  image_asset_id?: string | null;
}
