/*
 * Draws a saved Home frame in the HomeLayout component, with nothing in its tab list that can be
 * pressed. The frame first goes through homeFrameAt, and the composer, the rails and the active
 * tab are all read from what that returns. One map of picture addresses serves both the composer
 * and the strips, and the saved posts come in as children below the tabs.
 */
import type { ReactNode } from 'react';
import { CachedMusicCard } from '#features/music/cards/MusicCardFrame.tsx';
import { CachedComposer } from './CachedComposer.tsx';
import { HomeLayout } from '../home/HomeLayout.tsx';
import { greet } from '../home/home.records.ts';
import { type HomeFrame, homeFrameAt } from '#storage/snapshots/home.records.ts';
import { CachedStrips } from './CachedStrips.tsx';

interface CachedHomeViewProps {
  frame: HomeFrame | undefined;
  /** Addresses by the names of the frame's pictures. */
  images: ReadonlyMap<string, string>;
  displayName: string;
  /** The saved posts. */
  children: ReactNode;
}

const tabs = { community: 'Community', following: 'Collegati' };

/** Home as it was left, without the stories and Reels that have ended since. */
export function CachedHomeView(props: CachedHomeViewProps) {
  const { images, displayName, children } = props;
  const frame = homeFrameAt(props.frame);
  // Without a usable frame the children are not drawn either.
  if (!frame) return null;
  const { composer, stories, reels, activeTab } = frame;

  const isCompany = composer.contextType === 'company';
  // One rail that is not hidden is enough: with stories 'hidden' and reels 'empty' this is true,
  // and CachedStrips leaves out the hidden one itself.
  const hasRails = stories.state !== 'hidden' || reels.state !== 'hidden';
  return (
    <div data-cached-home-frame>
      <HomeLayout
        greeting={greet(composer.name || displayName, isCompany)}
        modeLabel={frame.modeLabel}
        header={frame.spotifyVisible && <CachedMusicCard />}
        composer={<CachedComposer composer={composer} images={images} />}
        stories={hasRails && <CachedStrips frame={frame} images={images} />}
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
