import type { ReactNode } from 'react';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { NextIcon, PlaceIcon } from '#ui/icons.ts';

interface JobCardData {
  title?: string;
  /** Who offers the job. */
  author?: string;
  avatarSrc?: string | null;
  location?: string;
}

interface JobCardViewProps {
  data: JobCardData;
  onOpen?(): void;
  /** Pay, dates and conditions, where they are known. */
  children?: ReactNode;
}

/** One announcement in a list. */
export function JobCardView({ data, onOpen, children }: JobCardViewProps) {
  const title = data.title || 'Annuncio';
  return (
    <Card as="article" className="relative">
      {onOpen && (
        <button
          type="button"
          aria-label={`Apri annuncio ${title}`}
          className="absolute inset-0"
          onClick={onOpen}
        />
      )}
      <div className="flex items-center gap-3">
        <Avatar
          name={data.author}
          image={data.avatarSrc}
          type="company"
          initialsLimit={1}
          size={44}
        />
        <div className="min-w-0 grow">
          <p className="truncate font-semibold">{title}</p>
          {data.location && (
            <p className="flex items-center gap-1 text-xs text-muted">
              <PlaceIcon className="size-3.5 shrink-0" />
              <span className="truncate">{data.location}</span>
            </p>
          )}
        </div>
        {onOpen && <NextIcon className="shrink-0 text-muted" />}
      </div>
      {children}
    </Card>
  );
}
