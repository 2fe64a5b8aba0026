/*
 * Draws one entry of either queue: what it is, why it was reported, the content itself and a
 * button for each decision its queue knows. QueueCard passes the attachment props through to
 * Content, which shows text, poll, link and pictures, and does the same for the original of a
 * shared post. No decision is taken here; a click only reports the status through onChoose.
 */
import { Button } from '#ui/commands/Button.tsx';
import { CommentIcon, ReportIcon, TimeIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { ModerationAttachment } from './ModerationAttachment.tsx';
import {
  allows,
  isAboutComment,
  type ModeratedContent,
  moderationDecisionReasons,
  type ModerationQueue,
  type ModerationStatus,
  queueDecisions,
  type QueueEntry,
} from './queue.records.ts';

/**
 * One label for each status of both queues. For a comment, QueueCard replaces the labels of the
 * removing statuses, since these speak of a post or of refusing.
 */
const decisionLabels = {
  approved: 'Approva',
  rejected: 'Rifiuta',
  reviewed: 'Segna come esaminata',
  dismissed: 'Archivia senza intervento',
  actioned: 'Rifiuta Post',
};

interface Attachments {
  locked: boolean;
  /** Another key closes every picture, and drops the addresses that are on their way. */
  mediaKey: string;
  /**
   * Called anew for each picture, with the ids under which that picture may be asked for.
   * commentId is null for the pictures of a post.
   */
  sign(of: { assetId: string; postId: string; commentId: string | null }): Promise<string>;
}

interface QueueCardProps extends Attachments {
  queue: ModerationQueue;
  entry: QueueEntry;
  onChoose(status: ModerationStatus): void;
}

export function QueueCard({ queue, entry, onChoose, ...attachments }: QueueCardProps) {
  // Entries of the 'posts' queue carry no content_type, so this is false for them.
  const isComment = isAboutComment(entry);
  const reported = isComment
    ? { title: 'Commento segnalato', Sign: CommentIcon }
    : { title: 'Post segnalato', Sign: ReportIcon };
  const { title, Sign } =
    queue === 'posts' ? { title: 'Post in attesa', Sign: TimeIcon } : reported;
  return (
    <Card as="article" aria-label={title} className="flex flex-col gap-3">
      <h2 className="flex items-center gap-2 text-base font-semibold">
        <Sign className="text-muted" />
        {title}
        {entry.isSettled && <StatusPill>Già esaminato</StatusPill>}
      </h2>
      {queue === 'reports' && (
        <div className="rounded-md bg-amber-tint p-3 text-amber-ink">
          <p className="font-semibold">
            Motivo della segnalazione:{' '}
            {moderationDecisionReasons[entry.reason ?? ''] ?? moderationDecisionReasons.other}
          </p>
          <Words text={entry.details} />
        </div>
      )}
      {entry.content ? (
        <Content content={entry.content} isComment={isComment} {...attachments} />
      ) : (
        <p className="text-muted">Il contenuto non è più disponibile.</p>
      )}
      <div className="flex flex-wrap gap-2 border-t border-line pt-3">
        {queueDecisions[queue].map((status) => {
          // Only the look and the comment label depend on this. Whether the button works is up to
          // allows(), which for instance refuses 'actioned' once the content is gone.
          const removes = status === 'rejected' || status === 'actioned';
          return (
            <Button
              key={status}
              size="sm"
              variant={removes ? 'soft' : 'outline'}
              tone={removes ? 'red' : 'sky'}
              className="grow sm:grow-0"
              disabled={attachments.locked || !allows(queue, entry, status)}
              onClick={() => onChoose(status)}
            >
              {removes && isComment ? 'Elimina commento' : decisionLabels[status]}
            </Button>
          );
        })}
      </div>
    </Card>
  );
}

/**
 * Renders nothing for null, undefined or empty text, so callers need no check of their own. Line
 * breaks typed by the writer are kept.
 */
const Words = ({ text }: { text: string | null | undefined }) =>
  text && <p className="break-words whitespace-pre-line">{text}</p>;

/** A post may consist of a poll alone, and a harmless text may come with a harmful link. */
function Writing({ of }: { of: Pick<ModeratedContent, 'content' | 'poll' | 'external_link'> }) {
  const { content, poll, external_link: link } = of;
  return (
    <>
      <Words text={content} />
      {poll && (
        <div className="break-words">
          <p className="font-semibold">{poll.question}</p>
          <ul className="list-disc pl-5">
            {poll.options.map((option) => (
              <li key={option}>{option}</li>
            ))}
          </ul>
        </div>
      )}
      {link && <p className="text-xs break-all text-muted">{link}</p>}
    </>
  );
}

function Content(props: Attachments & { content: ModeratedContent; isComment: boolean }) {
  const { content, isComment, locked, mediaKey, sign } = props;
  // Comment c1 under post p1 is asked for as { postId: 'p1', commentId: 'c1' }, post p1 itself as
  // { postId: 'p1', commentId: null }.
  const { id, post_id, image, original_post: original } = content;
  // The pictures of a shared post are asked for through the repost that is under review.
  const owner = isComment
    ? { postId: post_id ?? '', commentId: id }
    : { postId: id, commentId: null };
  // The key sits on the wrapper, so a new mediaKey such as '4 false' after '3 false' mounts every
  // ModerationAttachment again, each back at its unasked button. Null or empty lists leave no
  // empty row behind. A comment has a single image, which is wrapped into a list to pass through
  // here.
  const attachments = (assets: { id: string }[] | null | undefined) =>
    assets?.length ? (
      <div key={mediaKey} className="flex flex-wrap gap-2">
        {assets.map(({ id: assetId }) => (
          <ModerationAttachment
            key={assetId}
            disabled={locked}
            sign={() => sign({ assetId, ...owner })}
          />
        ))}
      </div>
    ) : null;
  return (
    <>
      <Writing of={content} />
      {attachments(isComment ? image && [image] : content.media)}
      {original && (
        <blockquote className="flex flex-col gap-2 rounded-md border border-line p-3">
          <p className="text-xs font-semibold text-muted">Post originale condiviso</p>
          <Writing of={original} />
          {attachments(original.media)}
        </blockquote>
      )}
    </>
  );
}
