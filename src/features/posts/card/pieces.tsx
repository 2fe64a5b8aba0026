import type { MouseEvent } from 'react';
import { Link } from '#ui/commands/Link.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { ExternalIcon, PlaceIcon } from '#ui/icons.ts';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { splitMentionSegments } from '../adapter/mentions.records.ts';
import type { PostRecord } from '../adapter/post.records.ts';

interface MentionLinkedTextProps {
  content: string | null | undefined;
  mentions?: PostRecord['mentions'];
  /** Takes the place of the plain way to the profile. */
  onMentionOpen?: (href: string) => void;
}

/** A text in which the profiles that it names are links. */
export function MentionLinkedText({ content, mentions, onMentionOpen }: MentionLinkedTextProps) {
  if (!mentions?.length) return content;

  function open(event: MouseEvent, href: string): void {
    event.stopPropagation();
    // With a key held the person asks the browser for a new tab or window.
    if (!onMentionOpen || event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return;
    event.preventDefault();
    onMentionOpen(href);
  }

  return splitMentionSegments({ content, mentions }).map(({ text, href }, index) =>
    href ? (
      <Link
        // The pieces of a text have no other name than their place.
        // oxlint-disable-next-line react/no-array-index-key
        key={index}
        to={href}
        data-interactive
        className="relative font-semibold text-accent"
        onClick={(event) => open(event, href)}
      >
        {text}
      </Link>
    ) : (
      text
    ),
  );
}

export function PostLocationLine({ value }: { value: string | null | undefined }) {
  const place = value?.trim();
  return place ? (
    <p className="flex items-start gap-1 text-xs text-muted">
      <PlaceIcon className="mt-px size-3.5 shrink-0" />
      <span className="min-w-0 wrap-anywhere">{place}</span>
    </p>
  ) : null;
}

/** The page that the author attached, by the name of its host: that is what a reader can judge. */
export function PostLinkLine({ value }: { value: string | null | undefined }) {
  const url = URL.parse(value ?? '');
  if (!url || !/^https?:$/.test(url.protocol) || url.username || url.password) return null;
  return (
    <Pressable
      href={url.href}
      data-interactive
      className="ql-reach flex max-w-full items-center gap-1.5 self-start font-semibold text-accent"
      onClick={(event) => event.stopPropagation()}
    >
      <ExternalIcon className="size-4 shrink-0" />
      <span className="truncate">{url.host.replace(/^www\./, '')}</span>
    </Pressable>
  );
}

const barWidths = [
  ['82%', '64%'],
  ['72%', '54%'],
] as const;

/** Stands where comments are about to appear. */
export function CommentSkeletonList({ count = 3 }: { count?: number }) {
  return Array.from({ length: count }, (_, row) => (
    <div key={row} className="flex flex-col gap-2">
      <div className="flex items-center gap-2">
        <Skeleton round className="size-8" />
        <Skeleton className="h-3 w-24" />
      </div>
      {barWidths[row % 2]!.map((width) => (
        <Skeleton key={width} className="h-3" style={{ width }} />
      ))}
    </div>
  ));
}
