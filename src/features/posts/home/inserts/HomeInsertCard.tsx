/*
 * Draws what can stand between two posts: a news article, a list of people and companies, or a row
 * of Reels. Each card sits in the same labelled section and gets its rows from the caller, so
 * nothing here reads data or keeps state. A press on a profile goes back through a callback, while
 * a press on a Reel is announced as a window event. The article and the profiles can be disabled
 * while their rows are checked; the Reels have no such switch.
 */
import type { ReactNode } from 'react';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import type {
  EphemeralMedia,
  FlashReelRecord,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import type {
  PublicCompanyIdentity,
  PublicWorkerIdentity,
} from '#features/network/directory/publicSearch.records.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { formatDate } from '#core/display/format.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { NewsArticle } from '../../adapter/replies.records.ts';
import { ReelCard } from '../strips.tsx';

interface InsertProps {
  /** What is shown is being checked, so nothing opens for a moment. */
  disabled: boolean;
}

/** As wide as the posts around it. */
function Insert({ label, children }: { label: string; children: ReactNode }) {
  // A section with a label has the role of a region, so each insert can be found by its name. The
  // negative margin widens it on both sides; the Reel row puts the same 2.5 back as padding
  // inside.
  return (
    <section aria-label={label} className="-mx-2.5">
      {children}
    </section>
  );
}

export function NewsInsert({ article, disabled }: InsertProps & { article: NewsArticle }) {
  return (
    <Insert label="Notizia sul lavoro">
      <Card flush className="flex flex-col items-start gap-2 p-3">
        <p className="text-xs text-muted">Notizie sul lavoro · {article.source}</p>
        <h2 className="text-base font-semibold text-pretty">{article.title}</h2>
        <p className="line-clamp-3 text-pretty">{article.summary}</p>
        <div className="flex w-full flex-wrap items-center justify-between gap-2">
          <time dateTime={article.published_date} className="text-xs text-muted">
            {formatDate(article.published_date, 'short')}
          </time>
          <Button variant="plain" className="-my-2 -mr-5" disabled={disabled} href={article.url}>
            Leggi sul sito della fonte
          </Button>
        </div>
      </Card>
    </Insert>
  );
}

interface PersonItem {
  id: string;
  row: PublicWorkerIdentity | PublicCompanyIdentity;
}

interface PeopleInsertProps extends InsertProps {
  people: readonly PersonItem[];
  onProfile(identity: ProfileTarget): void;
}

/**
 * The target is built from the row and not from the item's id, which serves only as key: a company
 * row with id firm opens { context_type: 'company', context_id: 'firm' }.
 */
export function PeopleInsert({ people, disabled, onProfile }: PeopleInsertProps) {
  return (
    <Insert label="Profili da scoprire">
      <Card list>
        <SectionHeading level={3} className="px-4 py-3">
          Profili da scoprire
        </SectionHeading>
        {people.map(({ id, row }) => (
          <PeopleInsertButton
            key={id}
            row={row}
            disabled={disabled}
            onClick={() => onProfile({ context_type: row.context_type, context_id: row.id })}
          />
        ))}
      </Card>
    </Insert>
  );
}

interface PeopleInsertButtonProps extends InsertProps, Pick<PersonItem, 'row'> {
  onClick(): void;
}

function PeopleInsertButton({ row, disabled, onClick }: PeopleInsertButtonProps) {
  // The type of the row decides which fields exist: name belongs to companies, full_name and the
  // job fields to workers.
  const isCompany = row.context_type === 'company';
  const name = isCompany ? row.name : row.full_name;
  // An empty job_title is passed over like a missing one, then professional_label is tried, then
  // the fixed words.
  const text = isCompany
    ? 'Azienda'
    : row.job_title || row.professional_label || 'Profilo professionale';
  return (
    <ListRow
      start={<AvatarImage identity={row} name={name} type={row.context_type} initialsLimit={1} />}
      title={name}
      text={text}
      end={<span className="text-xs font-semibold text-accent">Apri profilo</span>}
      disabled={disabled}
      onClick={onClick}
    />
  );
}

interface ReelInsertProps {
  reels: readonly FlashReelRecord[];
  media: EphemeralMedia;
}

/**
 * StoryMedia comes in with the runtime's media and is drawn as a component. The event carries the
 * very rows shown here, so the viewer gets the same Reels in the same order. Without an author no
 * avatar is made, and ReelCard draws its blank circle.
 */
export function ReelInsert({ reels, media: { StoryMedia } }: ReelInsertProps) {
  return (
    <Insert label="Reel da scoprire">
      <div data-swipe-ignore className="ql-reel-carousel px-2.5">
        {reels.map((reel) => (
          <ReelCard
            key={reel.id}
            reel={reel}
            media={<StoryMedia story={reel} kind="reel" thumbnail alt={reel.title || 'Reel'} />}
            authorAvatar={
              reel.author && (
                <AvatarImage identity={reel.author} name={reel.author.name} label="" size={24} />
              )
            }
            onClick={() => sendWindowEvent('openFlashReelViewer', { startId: reel.id, reels })}
          />
        ))}
      </div>
    </Insert>
  );
}
