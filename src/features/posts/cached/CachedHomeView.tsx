import type { ReactNode } from 'react';
import { CachedMusicCard } from '#features/music/cards/MusicCardFrame.tsx';
import { CachedComposer } from './CachedComposer.tsx';
import { HomeLayout } from '../home/HomeLayout.tsx';
import { greet } from '../home/home.records.ts';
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
import {
  type AgedHomeFrame,
  type HomeFrame,
  homeFrameAt,
  storyImageName,
} from '#storage/snapshots/home.records.ts';
import { CachedAvatar } from '#storage/presentation/CachedAvatar.tsx';

interface CachedHomeViewProps {
  frame: HomeFrame | undefined;
  /** Addresses by the names of the frame's pictures. */
  images: ReadonlyMap<string, string>;
  displayName: string;
  /** The saved posts. */
  children: ReactNode;
}

interface RailProps<T> {
  rail: T;
  images: ReadonlyMap<string, string>;
}

const maxReels = 4;
const ignore = () => {};
const tabs = { community: 'Community', following: 'Collegati' };

/** Home as it was left, without the stories and Reels that have ended since. */
export function CachedHomeView(props: CachedHomeViewProps) {
  const { images, displayName, children } = props;
  const frame = homeFrameAt(props.frame);
  if (!frame) return null;
  const { composer, stories, activeTab } = frame;
  const reels = { ...frame.reels, items: frame.reels.items.slice(0, maxReels) };
  const hasCovers = reels.items.every(({ id }) =>
    images.get(`frame:reel-poster:${id}`)?.startsWith('blob:'),
  );
  if (!hasCovers) return null;

  const isCompany = composer.contextType === 'company';
  const hasRails = stories.state !== 'hidden' || reels.state !== 'hidden';
  return (
    <div data-cached-home-frame>
      <HomeLayout
        greeting={greet(composer.name || displayName, isCompany)}
        modeLabel={frame.modeLabel}
        header={frame.spotifyVisible && <CachedMusicCard />}
        composer={<CachedComposer composer={composer} images={images} />}
        stories={
          hasRails && (
            <>
              <StoriesRail rail={stories} images={images} />
              <ReelsRail rail={reels} images={images} />
            </>
          )
        }
      >
        <div role="tablist" aria-label="Feed" className="flex border-b border-line">
          {Object.entries(tabs).map(([value, label]) => (
            <button
              key={value}
              type="button"
              role="tab"
              disabled
              aria-selected={value === activeTab}
              className="ql-tab min-h-11 grow px-4 text-sm font-semibold"
            >
              {label}
            </button>
          ))}
        </div>
        <div className="ql-feed pt-3">{children}</div>
      </HomeLayout>
    </div>
  );
}

function StoriesRail({ rail, images }: RailProps<AgedHomeFrame['stories']>) {
  const { state, items } = rail;
  if (state === 'hidden') return null;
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
  return (
    <StoryRow>
      {rail.createControl && !items.some(({ own }) => own) && <CreateStoryBubble />}
      {items.map(({ author, own, unseen }) => (
        <StoryBubble
          key={storyImageName(author)}
          label={own ? 'La tua' : author.name}
          unseen={unseen}
        >
          <CachedAvatar name={author.name} image={images.get(storyImageName(author))} size={52} />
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
  return (
    <section className={reelSectionEdgeClass}>
      <ReelCarousel disabled onViewAll={ignore}>
        {items.map(({ id, title, author }) => (
          <ReelCard
            key={id}
            disabled
            onClick={ignore}
            reel={{ title, author }}
            media={
              <img
                src={images.get(`frame:reel-poster:${id}`)}
                alt={title}
                decoding="sync"
                className="absolute inset-0 size-full object-cover"
              />
            }
            authorAvatar={
              <CachedAvatar
                name={author.name}
                image={images.get(`frame:reel-author:${id}`)}
                size={24}
              />
            }
          />
        ))}
      </ReelCarousel>
    </section>
  );
}
