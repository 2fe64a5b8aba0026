/*
 * Draws the received requests as a list of cards with a count, a read-only note and an empty
 * state. The list passes its handling props unchanged to each card, and the card works out from
 * the request's status which buttons to offer. Pressing one only reports the request id and the
 * action upward; nothing is saved or updated here, so a card changes when new requests come in as
 * props.
 */
import { formatRelative } from '#core/display/relativeTime.ts';
import { labelOf } from '#features/company-profile/reality/vocabulary.records.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { MailIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { readOnlyText } from '../section/section.records.ts';
import {
  inboundActionsOf,
  type InboundRequest,
  inboundRequestStatusLabels,
  inboundRequestTypeLabels,
} from './inbound.records.ts';
import type { InboundCommand } from './useInboundRequests.ts';

/**
 * Keyed by action, not by status: the action is "archive", while the status it leads to is
 * "archived". The tones below are keyed by status, so the two tables cannot share keys.
 */
const actionLabels = {
  viewed: 'Segna letta',
  contacted: 'Segna contattata',
  replied: 'Segna risposta',
  archive: 'Archivia',
};
const tones = {
  new: 'sky',
  viewed: 'grey',
  contacted: 'amber',
  replied: 'green',
  archived: 'grey',
} as const;

/**
 * The busy flag disables the action buttons but not the profile button. Leaving out onProfile
 * removes the profile button altogether.
 */
export interface RequestHandling {
  canManage: boolean;
  busy: boolean;
  onAction(command: InboundCommand): void;
  onProfile?: (profile: { context_type: 'worker'; context_id: string }) => void;
}

/**
 * The count in the header is the length of the array received, so a caller that pages its requests
 * gets the count of one page, not of the whole inbox. The read-only note and the closing hint
 * depend on the same flag, so exactly one of them is shown.
 */
export function InboundRequestList({
  requests,
  ...handling
}: RequestHandling & { requests: readonly InboundRequest[] }) {
  return (
    <section aria-label="Richieste ricevute" className="flex flex-col gap-3">
      <header className="flex items-center justify-between gap-3">
        <div>
          <p className="text-xs text-muted">Richieste dal profilo</p>
          <h3 className="text-base font-semibold">Candidature spontanee e collaborazioni</h3>
        </div>
        <Chip>{requests.length}</Chip>
      </header>
      {!handling.canManage && <Note>{readOnlyText}</Note>}
      {requests.map((request) => (
        <RequestCard key={request.id} request={request} {...handling} />
      ))}
      {requests.length === 0 && (
        <Empty
          icon={MailIcon}
          title="Nessuna richiesta ricevuta"
          text="Le nuove richieste dal profilo aziendale appariranno qui."
        />
      )}
      {handling.canManage && (
        <p className="text-xs text-muted">
          Gli stati registrano il lavoro svolto; non inviano messaggi al mittente.
        </p>
      )}
    </section>
  );
}

/**
 * Fields that may be missing each have their own way out: an empty name gets a generic label, an
 * empty message leaves out its paragraph, and a missing date leaves its span blank without calling
 * the formatter.
 */
function RequestCard({
  request,
  canManage,
  busy,
  onAction,
  onProfile,
}: RequestHandling & { request: InboundRequest }) {
  const { id: requestId, worker_name: name, status, message, created_date } = request;
  // The literal type is needed because onProfile accepts only 'worker' as context type. The same
  // object identifies the avatar, so the picture and the opened profile refer to one worker.
  const sender = { context_type: 'worker', context_id: request.worker_profile_id } as const;
  // A reader gets an empty array, which also drops the bordered row below. For a manager, a new
  // request yields four buttons and a contacted one yields two: replied and archive.
  const actions = canManage ? inboundActionsOf(request) : [];
  return (
    <article
      aria-label={`Richiesta di ${name || 'lavoratore'}`}
      className="flex flex-col gap-3 rounded-lg border border-line bg-surface p-4"
    >
      <div className="flex items-center gap-3">
        <AvatarImage
          identity={{ ...sender, avatar_asset_id: request.worker_avatar_asset_id }}
          src={request.worker_avatar_url}
          name={name}
          alt="Profilo lavoratore"
          size={44}
        />
        <div className="min-w-0 grow">
          <p className="text-xs wrap-anywhere text-muted">
            {labelOf(inboundRequestTypeLabels, request.type, inboundRequestTypeLabels.general)}
            {request.subject_title && ` «${request.subject_title}»`}
          </p>
          <p className="truncate font-semibold">{name || 'Profilo lavoratore'}</p>
        </div>
      </div>
      {message && <p className="wrap-anywhere whitespace-pre-line">{message}</p>}
      <div className="flex items-center gap-2">
        <StatusPill tone={tones[status]}>{inboundRequestStatusLabels[status]}</StatusPill>
        <span className="min-w-0 grow truncate text-xs text-muted">
          {created_date && formatRelative(created_date)}
        </span>
        {onProfile && (
          <Button
            size="sm"
            variant="plain"
            className="-my-1.5 -mr-2"
            onClick={() => onProfile(sender)}
          >
            Vedi profilo
          </Button>
        )}
      </div>
      {actions.length > 0 && (
        <div className="flex flex-wrap gap-2 border-t border-line pt-3">
          {actions.map((action) => (
            <Button
              key={action}
              final
              size="sm"
              disabled={busy}
              onClick={() => onAction({ requestId, action })}
            >
              {actionLabels[action]}
            </Button>
          ))}
        </div>
      )}
    </article>
  );
}
