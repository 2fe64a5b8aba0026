/*
 * Draws the loaded Radar as one run of rows: entries with a withheld identity first, then profiles
 * with a card, then requests for visibility. It keeps no state and sends nothing itself; a press
 * goes up through the callbacks with the entry's id or the profile to remove. What a row offers
 * follows from its status and from which ids the entry carries, so an entry may well be drawn with
 * no button at all.
 */
import type { ReactNode } from 'react';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, type Icon, PrivateIcon, RadarIcon, ShowIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { cardProfilePath } from '../connections/identityCard.records.ts';
import { IdentityButton, NetworkRow, NetworkRows } from '../connections/NetworkPieces.tsx';
import type { VisibilityAction } from './follows.records.ts';
import type { RadarLists } from './useRadarLists.ts';

interface RadarEntriesProps {
  lists: RadarLists;
  /**
   * Stops the visibility and remove buttons. IdentityButton is not handed it, so it has no say
   * over opening a profile.
   */
  disabled: boolean;
  onProfile(path: string): void;
  onVisibility(action: VisibilityAction, radarId: string): void;
  /** Absent where the rows are those who follow. */
  onRemove?(target: ProfileTarget): void;
}

/**
 * Keyed by unknown so that a status of null or undefined can be looked up without a cast. Being in
 * the map does two things for a private entry: it shows the text and takes away the button for
 * asking. With 'pending' the row reads as sent and offers nothing; with null it has no text and
 * can still be asked.
 */
const askedTexts = new Map<unknown, string>([
  ['pending', 'Richiesta inviata, in attesa di risposta'],
  ['rejected', 'Ha scelto di non mostrarsi'],
]);

export function RadarEntries({
  lists,
  disabled,
  onProfile,
  onVisibility,
  onRemove,
}: RadarEntriesProps) {
  const { privateEntries, rows, requests } = lists;
  // The empty state needs all three lists to be empty, so a single request with no rows still
  // draws the list.
  if (privateEntries.length + rows.length + requests.length === 0) {
    return (
      <Empty
        icon={RadarIcon}
        title="Nessun interesse da mostrare"
        text="I profili compariranno qui secondo il consenso e la visibilità scelta."
      />
    );
  }
  // An entry without an id cannot be acted on: the expression then yields the missing id itself,
  // which React draws as nothing. That check also narrows the id to the plain string onVisibility
  // demands.
  const button = (label: string, action: VisibilityAction, radarId: string | null | undefined) =>
    radarId && (
      <Button
        size="sm"
        variant={action === 'approve' ? 'filled' : 'soft'}
        disabled={disabled}
        onClick={() => onVisibility(action, radarId)}
      >
        {label}
      </Button>
    );

  // The index stands in as key where an entry has no id, so two such entries in one list still get
  // different keys.
  return (
    <NetworkRows>
      {privateEntries.map(({ radar_id, private_label, request_status }, index) => (
        <NetworkRow key={`private ${radar_id ?? index}`} label="Identità riservata">
          <Nameless icon={PrivateIcon} title={private_label || 'Identità riservata'}>
            {askedTexts.get(request_status)}
          </Nameless>
          {!askedTexts.has(request_status) && button('Richiedi visibilità', 'request', radar_id)}
        </NetworkRow>
      ))}
      {rows.map(({ radar_id, identity }, index) => {
        // Removal goes by the profile, not by radar_id, so it needs both members of the card. A
        // card lacking either keeps its row but gets no remove button.
        const { context_type, id } = identity;
        return (
          <NetworkRow key={radar_id ?? index}>
            <IdentityButton
              card={identity}
              type={context_type}
              path={cardProfilePath(identity)}
              onProfile={onProfile}
            />
            {onRemove && context_type && id && (
              <IconButton
                icon={CloseIcon}
                label="Rimuovi dal Radar"
                className="text-muted"
                disabled={disabled}
                onClick={() => onRemove({ context_type, context_id: id })}
              />
            )}
          </NetworkRow>
        );
      })}
      {requests.map(({ radar_id, status, can_share_after_reject, requester_name }, index) => (
        <NetworkRow key={`request ${radar_id ?? index}`}>
          <Nameless icon={ShowIcon} title="Richiesta di visibilità">
            {requester_name && `Da ${requester_name}`}
          </Nameless>
          {status === 'pending' && (
            <div className="flex gap-2">
              {button('Concedi visibilità', 'approve', radar_id)}
              {button('Rifiuta visibilità', 'reject', radar_id)}
            </div>
          )}
          {status === 'rejected' &&
            can_share_after_reject &&
            button('Condividi visibilità', 'share_after_reject', radar_id)}
        </NetworkRow>
      ))}
    </NetworkRows>
  );
}

/**
 * Fills a row where there is no card to open, hence plain text and no button. The second line is
 * left out when children is empty, as for an entry whose status has no text or a request without a
 * name.
 */
function Nameless({
  icon: Sign,
  title,
  children,
}: {
  /**
   * Renamed to a capital letter on the way in, because JSX takes a lowercase tag for an HTML
   * element.
   */
  icon: Icon;
  title: string;
  children: ReactNode;
}) {
  return (
    <div className="flex min-w-0 grow basis-44 items-center gap-3">
      <span className="flex size-12 shrink-0 items-center justify-center rounded-full bg-sunken text-muted">
        <Sign />
      </span>
      <p className="min-w-0">
        <span className="block font-semibold">{title}</span>
        {children && <span className="block text-xs text-muted">{children}</span>}
      </p>
    </div>
  );
}
