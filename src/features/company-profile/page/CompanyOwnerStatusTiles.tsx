/*
 * Sums up a company in a row of tiles: its reality, its collective agreements, its projects and
 * its verification. Two questions are asked of the capabilities: whether a tile is drawn at all,
 * and whether it shows its value or only the mark for a missing one. The value, detail and tone of
 * most tiles come from the functions in `statusTiles.records.ts`, and `ProfileStatusTile` draws
 * them all alike.
 */
import { missing } from '#core/display/format.ts';
import { cx } from '#ui/cx.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import type { CollectiveAgreementSummary } from '../agreements/agreement.records.ts';
import type { CompanyCapabilities, RealitySummary } from './projection.records.ts';
import {
  ccnlTileState,
  realityTileState,
  type TileState,
  verificationTileState,
} from './statusTiles.records.ts';

interface StatusTilesProps {
  /** Without them everything counts as available. */
  capabilities?: CompanyCapabilities | null;
  hideUnavailable?: boolean;
  realitySummary?: RealitySummary | null;
  /** Its owner would read that a published one is still to be done. */
  isRealityUnread?: boolean;
  collectiveAgreementSummary?: Partial<CollectiveAgreementSummary> | null;
  /**
   * Undefined counts as 0, while null shows the mark for a missing value.
   */
  projectsCount?: number | null;
  isVerified?: boolean;
  isOwner?: boolean;
  onRealityClick?: () => void;
  onCcnlClick?: () => void;
  onProjectsClick?: () => void;
  onVerificationClick?: () => void;
}

/** How a company stands, at a glance: for its visitors and for its team. */
export function CompanyOwnerStatusTiles(props: StatusTilesProps) {
  const { capabilities, projectsCount = 0, isVerified = false, isOwner = false } = props;
  // Decides on the value. With capabilities given, only an exact true counts as available.
  const has = (name: keyof CompanyCapabilities) => !capabilities || capabilities[name] === true;
  // Decides on the tile, and is stricter when `hideUnavailable` is set: without capabilities `has`
  // says yes, but this says no. All three tiles that depend on a capability are then hidden, and
  // the verification, which depends on none, is left alone.
  const shows = (name: keyof CompanyCapabilities) =>
    !props.hideUnavailable || capabilities?.[name] === true;
  // The columns are made as tiles come, with equal widths, so two tiles fill the row as well as
  // four.
  return (
    <Card flush className="grid auto-cols-fr grid-flow-col divide-x divide-line">
      {shows('reality') && (
        <ProfileStatusTile
          label="Ririzud Izad"
          {...(has('reality') && !props.isRealityUnread
            ? realityTileState(props.realitySummary, isOwner)
            : { value: missing })}
          onClick={props.onRealityClick}
        />
      )}
      {shows('collective_agreements') && (
        <ProfileStatusTile
          label="CCNL applicati"
          {...ccnlTileState(has('collective_agreements') ? props.collectiveAgreementSummary : null)}
          onClick={props.onCcnlClick}
        />
      )}
      {shows('projects') && (
        <ProfileStatusTile
          label="Progetti attivi"
          value={has('projects') ? String(projectsCount ?? missing) : missing}
          detail="Cosa sta costruendo"
          onClick={props.onProjectsClick}
        />
      )}
      <ProfileStatusTile
        label="Verifica azienda"
        {...verificationTileState(isVerified, isOwner)}
        onClick={props.onVerificationClick}
      />
    </Card>
  );
}

const inks = { default: '', positive: 'text-green-ink', attention: 'text-amber-ink' };

/**
 * The tone only colours the value. A detail is cut after three lines, to keep one long text from
 * stretching the row.
 */
export function ProfileStatusTile(props: TileState & { label: string; onClick?: () => void }) {
  const { value, label, detail, tone = 'default', onClick } = props;
  const look = 'flex min-w-0 flex-col items-center px-0.5 py-3 text-center';
  const content = (
    <>
      <span
        className={cx(
          'flex min-h-8 items-center text-sm leading-4 font-bold sm:text-base',
          inks[tone],
        )}
      >
        {value}
      </span>
      <span className="text-2xs font-semibold tracking-tight sm:text-xs">{label}</span>
      {detail && <span className="mt-0.5 line-clamp-3 text-2xs text-muted">{detail}</span>}
    </>
  );
  // A tile with nothing to open is plain text, so the keyboard does not stop at it.
  return onClick ? (
    <button type="button" onClick={onClick} className={cx(look, 'ql-row')}>
      {content}
    </button>
  ) : (
    <div className={look}>{content}</div>
  );
}
