/*
 * Small parts from which application screens are put together: a status badge, an avatar, chips
 * from the professional summary, a loading placeholder and a button that covers a card. They hold
 * no state and draw only from their props. Missing values are met here with a fallback or by
 * leaving the piece out, so callers can pass an identity as the backend gave it.
 */
import type { ReactNode } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { CheckIcon, CloseIcon, type Icon, PlaceIcon, TimeIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { applicationStatusLabels, experienceYearsLabel } from './application.records.ts';
import type { ApplicationIdentity } from './jobApplication.records.ts';

/**
 * `rifiutata` has no entry, so its badge is given no icon.
 */
const statusIcons: Readonly<Record<string, Icon>> = {
  accettata: CheckIcon,
  in_attesa: TimeIcon,
  scaduta: TimeIcon,
  annullata: CloseIcon,
};

export function ApplicationStatusBadge({ status }: { status: string }) {
  // An unknown status finds no entry; the empty object then brings in the default label and leaves
  // the tone undefined.
  const { label = 'Stato non disponibile', tone } = applicationStatusLabels[status] ?? {};
  return (
    <StatusPill tone={tone} icon={statusIcons[status]}>
      {label}
    </StatusPill>
  );
}

export function ApplicationAvatar({ who, size }: { who: ApplicationIdentity; size: number }) {
  // With `||` an empty avatar also gives way to the photo, which `??` would not do.
  const src = who.avatar || who.photo;
  return <AvatarImage identity={who} src={src} name={who.name || '?'} label="" size={size} />;
}

/** Place, experience and availability, as far as they are known. */
export function SummaryChips({
  who,
  children,
}: {
  who: ApplicationIdentity;
  children?: ReactNode;
}) {
  // The whole summary may be null or absent; the empty object makes each chip simply drop out.
  const { location, experience_years, availability_label } = who.professional_summary ?? {};
  const years = experienceYearsLabel(experience_years);
  // Without any chip or child the row is hidden, so it takes no gap in the layout around it.
  return (
    <div className="flex flex-wrap gap-1.5 empty:hidden">
      {location && <Chip icon={PlaceIcon}>{location}</Chip>}
      {years && <Chip>{years}</Chip>}
      {availability_label && <Chip tone="green">{availability_label}</Chip>}
      {children}
    </div>
  );
}

export function CardSkeletons({ label }: { label: string }) {
  // The number of placeholders is fixed and they keep their order, so the index will do as a key.
  return (
    <Loading label={label} className="flex flex-col gap-3">
      {[0, 1, 2].map((at) => (
        <Card key={at} className="flex flex-col gap-3">
          <div className="flex justify-between">
            <Skeleton className="h-5 w-28" />
            <Skeleton round className="h-6 w-20" />
          </div>
          <Skeleton className="h-6 w-3/4" />
          <Skeleton className="h-4 w-1/2" />
        </Card>
      ))}
    </Loading>
  );
}

/** Makes the whole of a `relative` card one button. */
export function CardButton(props: { label: string; onClick(): void }) {
  // The button has no text of its own, so the label becomes its accessible name. It fills the
  // nearest positioned ancestor; on a card that is not `relative` it would spread beyond it.
  const { label, ...button } = props;
  return (
    <button type="button" aria-label={label} className="absolute inset-0 rounded-lg" {...button} />
  );
}
