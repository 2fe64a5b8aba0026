/*
 * Draws the saved Stories and Reels of a frame with the same pieces that the strips of Home are
 * made of. CachedStrips gives each rail its part of the frame, and the rail's state picks the
 * outcome: nothing for 'hidden', the items for 'ready', a disabled banner for the rest. Pictures
 * are found in the shared images map by names made from the story's author or the reel's id.
 */
import { CachedAvatar } from '#storage/presentation/CachedAvatar.tsx';
import {
  type AgedHomeFrame,
  reelPosterName,
  storyImageName,
} from '#storage/snapshots/home.records.ts';
import {
  CreateStoryBubble,
  ReelCard,
  ReelCarousel,
  reelSectionEdgeClass,
  ReelsEmptyBanner,
  StoriesEmptyBanner,
  StoryBubble,
  StoryRow,
} from '../home/strips.tsx';

interface CachedStripsProps {
  frame: AgedHomeFrame;
  /** Addresses by the names of the frame's pictures. */
  images: ReadonlyMap<string, string>;
}

interface RailProps<T> {
  rail: T;
  images: ReadonlyMap<string, string>;
}

/**
 * Stands in where a piece is given a click handler though it is disabled.
 */
const ignore = () => {};
/** The copy knows neither: the line stays empty, where any text would become another one. */
const priceOrRole = '\u00a0';

/** Stories and Reels at the top of Home as they were left. */
export function CachedStrips({ frame, images }: CachedStripsProps) {
  return (
    <>
      <StoriesRail rail={frame.stories} images={images} />
      <ReelsRail rail={frame.reels} images={images} />
    </>
  );
}

function StoriesRail({ rail, images }: RailProps<AgedHomeFrame['stories']>) {
  const { state, items } = rail;
  if (state === 'hidden') return null;
  // Both 'empty' and 'expired' end here. An expired rail replaces the banner's title and
  // description; an empty one keeps the banner's own and may address the owner, if the rail had
  // its create control. Spreading false adds no props.
  if (state !== 'ready') {
    return (
      <section data-stories-section>
        <StoriesEmptyBanner
          disabled
          isOwner={state === 'empty' && rail.createControl}
          {...(state === 'expired' && {
            title: 'Stories in aggiornamento',
            description: 'Le nuove Stories saranno disponibili appena aggiornate.',
          })}
        />
      </section>
    );
  }
  // The create bubble gives way to a story of one's own: if an item has own set, that item is
  // shown as 'La tua' and no second bubble stands before it. The name from storyImageName is both
  // the React key and the picture's key, so an author may appear once in the items.
  return (
    <StoryRow>
      {rail.createControl && !items.some(({ own }) => own) && <CreateStoryBubble />}
      {items.map(({ author, own, unseen }) => (
        <StoryBubble
          key={storyImageName(author)}
          label={own ? 'La tua' : author.name}
          unseen={unseen}
        >
          <CachedAvatar
            name={author.name}
            image={images.get(storyImageName(author))}
            type={author.contextType}
          />
        </StoryBubble>
      ))}
    </StoryRow>
  );
}

function ReelsRail({ rail, images }: RailProps<AgedHomeFrame['reels']>) {
  const { state, items } = rail;
  if (state === 'hidden') return null;
  if (state !== 'ready') {
    return (
      <ReelsEmptyBanner
        disabled
        {...(state === 'expired' && {
          title: 'Reel in aggiornamento',
          description: 'Le anteprime saranno disponibili appena aggiornate.',
        })}
      />
    );
  }
  // The poster and the author's picture are both filed under the reel's id. Two reels by one
  // author therefore look up two separate avatar entries.
  return (
    <section className={reelSectionEdgeClass}>
      <ReelCarousel disabled onViewAll={ignore}>
        {items.map(({ id, title, author }) => (
          <ReelCard
            key={id}
            disabled
            onClick={ignore}
            reel={{ title, author, price_label: priceOrRole }}
            media={
              <img
                src={images.get(reelPosterName(id))}
                alt={title}
                decoding="sync"
                className="absolute inset-0 size-full object-cover"
              />
            }
            authorAvatar={
              <CachedAvatar
                name={author.name}
                image={images.get(`frame:reel-author:${id}`)}
                type={author.contextType}
                size={24}
              />
            }
          />
        ))}
      </ReelCarousel>
    </section>
  );
}
