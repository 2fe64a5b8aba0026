/*
 * Gives the author of a story its views and likes as a button, which opens a sheet with the people
 * behind the figures. A press opens the sheet at once and starts a read; the reply fills the lists
 * and sends its counts up through `onCounts`. The figures shown come from `story`, not from the
 * reply, so they change only when the parent hands down a story with the new counts. Whether the
 * sheet is open is the parent's state, while the reply is kept here.
 */
import { useState } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { createLatest } from '#core/data/currency.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, type Icon, LikeIcon, ShowIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { Story } from '../adapter/content.records.ts';
import type { StoryInsights as Insights } from '../adapter/ephemeralReplies.records.ts';
import { useStoryUiService } from '../runtime/useEphemeralRuntime.ts';
import { storyRelativeTime } from './storyPlayback.records.ts';

interface StoryInsightsProps {
  story: Story;
  open: boolean;
  onOpenChange(open: boolean): void;
  onCounts(counts: { views_count: number; likes_count: number }): void;
}

/** The author's figures. Keyed by the story, so that a late reply never shows under another. */
export function StoryInsights({ story, open, onOpenChange, onCounts }: StoryInsightsProps) {
  const service = useStoryUiService();
  // Kept in state so that one tracker serves the whole life of the component; one made at each
  // render could not link a press with the one before it.
  const [latest] = useState(() => createLatest());
  // Null stands both for "not asked yet" and for a failed read; the sheet treats the two alike and
  // goes by the counts.
  const [insights, setInsights] = useState<Insights | 'loading' | null>(null);
  const views = story.views_count ?? 0;
  const likes = story.likes_count ?? 0;

  // Every press reads again, and skeletons take the place of an earlier reply meanwhile.
  async function show(): Promise<void> {
    const isCurrent = latest.begin();
    onOpenChange(true);
    setInsights('loading');
    // A failure is logged and becomes null, so that the click handler, which discards this
    // promise, leaves no unhandled rejection from the read.
    const read = await service.getInsights({ storyId: story.id }).catch((error: unknown) => {
      console.warn('Story insights load failed:', error);
      return null;
    });
    // A reply overtaken by a later press stops here, before it can replace newer lists or counts.
    if (!isCurrent()) return;
    setInsights(read);
    if (!read) return;
    // The reply's own count wins, and the length of the list stands in only when that count is
    // null or undefined. A count of 0 stays 0, and a missing count with three people listed gives
    // 3.
    onCounts({
      views_count: read.counts.views ?? read.views.length,
      likes_count: read.counts.likes ?? read.likes.length,
    });
  }

  return (
    <>
      <button
        type="button"
        aria-label="Apri dettagli story"
        className="ql-press ql-ephemeral-control gap-2 self-start px-4 tabular-nums"
        onClick={() => void show()}
      >
        <ShowIcon /> {views}
        <span className="mx-1 h-4 w-px bg-white/40" />
        <LikeIcon /> {likes}
      </button>
      <StoryInsightsSheet
        {...{ open, insights, views, likes }}
        onClose={() => onOpenChange(false)}
      />
    </>
  );
}

interface StoryInsightsSheetProps {
  open: boolean;
  insights: Insights | 'loading' | null;
  views: number;
  likes: number;
  onClose(): void;
}

/**
 * The counts come apart from the reply, so the figures can show while the lists below them are
 * still loading or could not be read.
 */
function StoryInsightsSheet({ open, insights, views, likes, onClose }: StoryInsightsSheetProps) {
  // The same words go to `Sheet` as props and into the visible header, where they are hidden from
  // screen readers so that the header adds no second reading.
  const words = { title: 'Dettagli story', description: 'Visualizzazioni e interazioni' };
  const header = (
    <div className="flex shrink-0 items-center py-2 pr-1.5 pl-4">
      <p aria-hidden className="grow text-muted">
        <span className="block text-lg font-semibold text-text">{words.title}</span>
        {words.description}
      </p>
      <IconButton icon={CloseIcon} label="Chiudi dettagli story" onClick={onClose} />
    </div>
  );
  return (
    <Sheet {...words} open={open} height={58} header={header} onClose={onClose}>
      <dl className="mt-1 grid grid-cols-2 gap-3">
        <Figure icon={ShowIcon} label="Views" value={views} />
        <Figure icon={LikeIcon} label="Like" value={likes} />
      </dl>
      {insights === 'loading' ? (
        <Loading className="mt-4">
          {[1, 2, 3, 4].map((row) => (
            <div key={row} className="flex items-center gap-3 py-2">
              <Skeleton round className="size-10" />
              <div className="flex flex-col gap-2">
                <Skeleton className="h-3 w-36" />
                <Skeleton className="h-3 w-24" />
              </div>
            </div>
          ))}
        </Loading>
      ) : (
        <>
          <People type="views" count={views} insights={insights} />
          <People type="likes" count={likes} insights={insights} />
        </>
      )}
    </Sheet>
  );
}

function Figure({ icon: Icon, label, value }: { icon: Icon; label: string; value: number }) {
  return (
    <div className="rounded-lg bg-sunken px-4 py-3">
      <dt className="flex items-center gap-2 text-xs font-semibold text-muted">
        <Icon className="size-4" /> {label}
      </dt>
      <dd className="text-xl font-bold tabular-nums">{value}</dd>
    </div>
  );
}

/**
 * The keys are also field names of the reply: `People` picks both its list and its `has_more` flag
 * with them, so they must match.
 */
const sections = {
  views: { title: 'Visualizzazioni', none: 'Nessuna visualizzazione registrata.' },
  likes: { title: 'Like', none: 'Nessun like ancora.' },
};
type Section = keyof typeof sections;

function People(props: { type: Section; count: number; insights: Insights | null }) {
  const { type, count, insights } = props;
  const { title, none } = sections[type];
  // A null reply gives an empty list, and then `count` chooses the text: 5 views without people
  // say that the details are not available, while 0 views say that there are none.
  const people = insights?.[type] ?? [];
  return (
    <section aria-label={title} className="mt-5">
      <h3 className="mb-1 font-semibold">{title}</h3>
      {people.length ? (
        <ul>
          {people.map((item) => (
            <StoryInsightRow key={item.id} item={item} type={type} />
          ))}
        </ul>
      ) : (
        <p className="text-muted">
          {count ? 'Dettagli delle persone non disponibili per questa visualizzazione.' : none}
        </p>
      )}
      {insights?.has_more[type] && (
        <p className="text-xs text-muted">Sono mostrati i primi risultati.</p>
      )}
    </section>
  );
}

function StoryInsightRow({ item, type }: { item: Insights[Section][number]; type: Section }) {
  // An empty name is replaced as well as a missing one, which `??` would let through.
  const name = item.display_name || 'Utente';
  const isView = type === 'views';
  // A view is dated by its first viewing and a like by its creation, each with one fallback. An
  // empty result drops the whole line below the name.
  const time = storyRelativeTime(
    isView ? (item.first_viewed_at ?? item.created_date) : (item.created_date ?? item.updated_date),
  );
  return (
    <li className="flex items-center gap-3 py-1.5">
      {isView ? (
        <AvatarImage identity={item} src={item.avatar_url} name={name} initialsLimit={1} />
      ) : (
        <span className="grid size-10 shrink-0 place-items-center rounded-full bg-brand text-white">
          <LikeIcon className="fill-current" />
        </span>
      )}
      <p className="min-w-0">
        <span className="block truncate font-semibold">{name}</span>
        {time && (
          <span className="block text-xs text-muted">
            {isView ? 'Vista' : 'Like'} {time}
          </span>
        )}
      </p>
    </li>
  );
}
