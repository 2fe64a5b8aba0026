/*
 * Draws a single reference as a card and shows lists of them in growing portions. The same card
 * serves visitors and owners: the owner's parts need ownerView, and the buttons also need a
 * relationship that still holds and a handler. The status decides which buttons appear, and each
 * passes the handler a step without the reference's id, which the caller has to add. The request
 * message and the note about a lost connection are separate components, so other cards can use
 * them too.
 */
import { type ReactNode, useState } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { CheckIcon, HideIcon, ShowIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  type ProfessionalReference,
  referenceStatusLabel,
  referenceStatusTone,
} from './reference.records.ts';
import type { ReferenceStep } from './referenceCommands.records.ts';

export function ReferenceIdentityAvatar({ of }: { of: ProfessionalReference['author'] }) {
  return (
    <AvatarImage
      aria-hidden
      identity={of}
      src={of.avatar}
      name={of.name}
      type={of.context_type}
      size={44}
    />
  );
}

/**
 * Without onAction the owner's card has no buttons at all, while busy keeps them visible but
 * disabled.
 */
interface ReferenceCardProps {
  reference: ProfessionalReference;
  ownerView?: boolean;
  onAction?: ((step: ReferenceStep) => void) | undefined;
  busy?: boolean;
}

/**
 * An accepted reference shows its visibility in the pill, any other its status. As long as there
 * is no reference text, the request message takes its place. Repeated skills are merged because
 * the skill itself is the React key, which must be unique among the chips.
 */
export function ReferenceCard({ reference, ownerView, onAction, busy }: ReferenceCardProps) {
  const { author, status, reference_text, is_verified_relationship: isTied } = reference;
  const visibility = reference.is_public ? 'Pubblica' : 'Privata';
  // Any source other than 'agreement' reads as an accepted connection. The line appears only while
  // the relationship is verified.
  const source =
    reference.verification_source === 'agreement'
      ? 'Relazione da accordo'
      : 'Collegamento accettato';
  // Empty parts are filtered out before joining, so the separator appears only between two values:
  // a role without an organization gives just the role, and neither gives an empty string.
  const role = [reference.role_at_time, reference.organization_name].filter(Boolean).join(' · ');
  return (
    <Card
      as="article"
      aria-label={`Referenza di ${author.name}`}
      className="flex flex-col gap-3 wrap-anywhere"
    >
      <header className="flex items-center gap-3">
        <ReferenceIdentityAvatar of={author} />
        <div className="min-w-0 grow">
          <h3 className="truncate font-semibold">{author.name}</h3>
          <p className="text-xs text-muted">
            {author.context_type === 'company' ? 'Azienda' : 'Professionista'}
          </p>
        </div>
        <StatusPill tone={referenceStatusTone[status]}>
          {status === 'accepted' ? visibility : referenceStatusLabel[status]}
        </StatusPill>
      </header>
      {isTied && (
        <p className="flex items-center gap-1.5 text-xs text-green-ink">
          <CheckIcon className="size-4" />
          {source}
        </p>
      )}
      {(reference.relationship_label || role) && (
        <div>
          <p className="font-semibold">{reference.relationship_label}</p>
          <p className="text-xs text-muted">{role}</p>
        </div>
      )}
      {reference_text ? (
        <p className="whitespace-pre-line">{reference_text}</p>
      ) : (
        <RequestMessage of={reference} />
      )}
      {reference.highlighted_skills.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {[...new Set(reference.highlighted_skills)].map((skill) => (
            <Chip key={skill}>{skill}</Chip>
          ))}
        </div>
      )}
      {ownerView && !isTied && <UntiedNote />}
      {ownerView && isTied && onAction && (
        <fieldset disabled={busy} className="flex flex-wrap gap-2 empty:hidden">
          <OwnerActions reference={reference} onAction={onAction} />
        </fieldset>
      )}
    </Card>
  );
}

/**
 * A request can be withdrawn, an accepted reference shown or hidden, a submitted one accepted or
 * rejected. For other statuses this renders nothing, and the empty fieldset around it is hidden by
 * its empty:hidden class.
 */
function OwnerActions(props: {
  reference: ProfessionalReference;
  onAction(step: ReferenceStep): void;
}) {
  const { status, is_public } = props.reference;
  // Builds the props that the buttons share, so each button only names its step.
  const takes = (step: ReferenceStep) => ({
    size: 'sm' as const,
    onClick: () => props.onAction(step),
  });
  if (status === 'requested') {
    return (
      <Button final {...takes({ action: 'withdraw' })}>
        Ritira richiesta
      </Button>
    );
  }
  // The step carries the wanted value rather than a request to flip it: a public reference sends
  // is_public false, a private one true.
  if (status === 'accepted') {
    return (
      <Button
        icon={is_public ? HideIcon : ShowIcon}
        {...takes({ action: 'set_visibility', is_public: !is_public })}
      >
        {is_public ? 'Nascondi' : 'Mostra'}
      </Button>
    );
  }
  // Both ways of accepting send the same action and differ only in is_public, so visibility is
  // settled in the same step.
  if (status !== 'submitted') return null;
  return (
    <>
      <Button final {...takes({ action: 'accept', is_public: false })}>
        Accetta privata
      </Button>
      <Button variant="filled" {...takes({ action: 'accept', is_public: true })}>
        Pubblica
      </Button>
      <Button variant="plain" tone="red" {...takes({ action: 'reject' })}>
        Rifiuta
      </Button>
    </>
  );
}

/**
 * Returns null for an empty message, so no blank box appears. Line breaks in the message are
 * preserved.
 */
export function RequestMessage({ of }: { of: ProfessionalReference }) {
  if (!of.request_message) return null;
  return (
    <p className="rounded-md bg-sunken p-3 wrap-anywhere whitespace-pre-line">
      {of.request_message}
    </p>
  );
}

export function UntiedNote() {
  return <Note>Il collegamento non è più disponibile. Non puoi modificare questa referenza.</Note>;
}

/**
 * With 45 references the list shows 10, then 40 after one press, then all 45, and the button
 * disappears.
 */
const atFirst = 10;
const atOnce = 30;

/** A list may hold a thousand long texts: rendering them all would stall a phone, also between tabs. */
export function ReferenceList(props: {
  references: readonly ProfessionalReference[];
  className?: string;
  children(reference: ProfessionalReference): ReactNode;
}) {
  // The count belongs to the mounted list: when the references change it stays as it is, and a
  // count beyond the end is harmless to slice.
  const [shown, setShown] = useState(atFirst);
  return (
    <div className={cx('grid grid-cols-1 items-start gap-3', props.className)}>
      {props.references.slice(0, shown).map(props.children)}
      {props.references.length > shown && (
        <LoadMore className="col-span-full" onLoad={() => setShown(shown + atOnce)}>
          Mostra altre referenze
        </LoadMore>
      )}
    </div>
  );
}
