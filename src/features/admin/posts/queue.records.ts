import {
  type Checked,
  flag,
  having,
  integer,
  list,
  maybe,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import type { ModerationDecision } from '#features/posts/adapter/commandTypes.records.ts';
import type { decisionReasons } from '#features/posts/adapter/moderation.records.ts';
import { poll } from '#features/posts/adapter/post.records.ts';

/** Why a moderator decides so; reporters choose among the same. */
export const moderationDecisionReasons: Readonly<Record<string, string>> = {
  compliant: 'Rispetta le regole',
  spam: 'Spam',
  scam: 'Truffa',
  harassment: 'Molestie',
  hate_or_abuse: 'Odio o abusi',
  sexual_content: 'Contenuti sessuali',
  violence_or_threats: 'Violenza o minacce',
  privacy: 'Violazione della privacy',
  misinformation: 'Informazioni false',
  no_violation: 'Nessuna violazione riscontrata',
  insufficient_information: 'Informazioni insufficienti',
  other: 'Altro motivo',
} satisfies Record<(typeof decisionReasons)[number], string>;

export const queueDecisions = {
  posts: ['approved', 'rejected'],
  reports: ['reviewed', 'dismissed', 'actioned'],
} as const;
export type ModerationQueue = keyof typeof queueDecisions;
export type ModerationStatus = (typeof queueDecisions)[ModerationQueue][number];

const asset = having({ id: text(1) });
const ofAnyPost = {
  content: maybe(text()),
  poll: maybe(poll),
  external_link: maybe(text()),
  media: maybe(list(asset)),
};
const ofPost = { id: text(1), ...ofAnyPost, original_post: maybe(having(ofAnyPost)) };
const revision = integer(1);

/** A post, or a comment with its one image. */
const moderatedContent = having({ ...ofPost, post_id: maybe(text()), image: maybe(asset) });
export type ModeratedContent = Checked<typeof moderatedContent>;

const waitingPost = having({ ...ofPost, revision });
const report = having({
  id: text(1),
  revision,
  reason: maybe(text()),
  details: maybe(text()),
  content_type: maybe(text()),
  content: maybe(moderatedContent),
  content_revision: maybe(revision),
});

export const waitingPostsPage = having({ items: wholeList(waitingPost), has_more: flag });
export const reportsPage = having({ items: wholeList(report), has_more: flag });

/** A report, or a waiting post, which is its own content. */
export interface QueueEntry extends Checked<typeof report> {
  /** Somebody else has settled it meanwhile. It keeps its place, so that nothing moves under a finger. */
  isSettled?: true;
}

export interface QueuePage {
  items: readonly QueueEntry[];
  /** Null on the last page. */
  next_cursor: PlainRecord | null;
}

export interface DecisionIntent {
  id: string;
  status: ModerationStatus;
  options: ModerationDecision;
}

export const isAboutComment = ({ content_type }: QueueEntry) => content_type === 'comment';

/** Nothing is left to remove once the reported content is gone. */
export const allows = (queue: ModerationQueue, entry: QueueEntry, status: ModerationStatus) =>
  !entry.isSettled &&
  queueDecisions[queue].some((one) => one === status) &&
  (status !== 'actioned' || Boolean(entry.content));

/** After a re-read that nobody here asked for every entry is where it was, and new ones follow. */
export function updatedEntries(shown: readonly QueueEntry[], fresh: QueuePage): QueueEntry[] {
  const latest = new Map(fresh.items.map((entry) => [entry.id, entry]));
  const kept = shown.map((entry) => {
    const next = latest.get(entry.id);
    latest.delete(entry.id);
    // It may also have moved on to a page that was not read.
    return next ?? (fresh.next_cursor ? entry : { ...entry, isSettled: true as const });
  });
  return [...kept, ...latest.values()];
}

/** A reported post that was edited meanwhile is not what the moderator has read. */
export const isSameVersion = (one: QueueEntry, other: QueueEntry) =>
  one.id === other.id &&
  one.revision === other.revision &&
  one.content_revision === other.content_revision;
