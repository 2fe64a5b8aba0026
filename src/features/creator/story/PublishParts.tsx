/*
 * Draws the two figures that go with a publication: the story itself, under its chosen filter, and
 * a ring for the progress. Neither keeps any state; what they show follows from their props.
 */
import type { CSSProperties } from 'react';
import { storyFilterRecipe } from '#features/ephemeral/presentation/storyFilters.records.ts';
import { cx } from '#ui/cx.ts';
import { CheckIcon, ErrorIcon } from '#ui/icons.ts';
import { StillVideo } from '#ui/surfaces/StillVideo.tsx';
import type { StoryMedia } from './story.records.ts';

export type PublishStatus = 'processing' | 'success' | 'error';

export function PublishPreview(props: { media: StoryMedia; filterId: string; className: string }) {
  const { url, mediaType } = props.media;
  // Shared by the video and the image, so that both get the same frame and the same filter.
  const look = {
    className: cx('aspect-9/16 shrink-0 rounded-md bg-sunken object-cover', props.className),
    style: { filter: storyFilterRecipe(props.filterId) },
  };
  return mediaType === 'video' ? (
    <StillVideo {...look} src={url} />
  ) : (
    <img {...look} src={url} alt="Anteprima storia" />
  );
}

/**
 * The number stands in the ring only while processing; after that an icon takes its place, though
 * `--filled` still carries the percent. Screen readers skip the ring, so the caller has to put the
 * outcome into words.
 */
export function PublishProgressRing(props: { percent: number; status: PublishStatus }) {
  const { percent, status } = props;
  return (
    <div
      aria-hidden
      data-status={status}
      className="ql-creator-ring font-bold text-accent tabular-nums"
      style={{ '--filled': `${percent}%` } as CSSProperties}
    >
      {status === 'success' && <CheckIcon className="size-7" />}
      {status === 'error' && <ErrorIcon className="size-7" />}
      {status === 'processing' && `${percent}%`}
    </div>
  );
}
