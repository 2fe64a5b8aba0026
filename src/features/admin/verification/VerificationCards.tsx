/*
 * Draws the rows of the verification screen: a card for a company's request and a card for a
 * verified company, with the chips and name helpers around them. The components hold no state; a
 * press only calls a handler passed in, and any change comes back through the props. The request
 * sheet reuses the name helpers and the status chip, so a change of wording here shows there too.
 */
import { formatDate } from '#core/display/format.ts';
import type {
  VerificationReviewRequest,
  VerifiedCompanyRow,
} from '#features/company-management/verification/review.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { VerifiedIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';

/**
 * Just the two names, so that request rows and company rows both fit.
 */
type Named = Pick<VerifiedCompanyRow, 'legal_name' | 'company_name'>;

/**
 * `||` and not `??`, so an empty legal name also falls back to the company name.
 */
export const legalTitle = ({ legal_name, company_name }: Named) => legal_name || company_name;

/** Empty unless the company goes by another name than its legal one. */
export const publicNameLine = ({ legal_name, company_name }: Named) =>
  legal_name && company_name && legal_name !== company_name ? `Pubblico: ${company_name}` : '';

/**
 * Indexed directly by the request's status, so each status that can occur needs an entry; the chip
 * reads `tone` and `label` without a fallback.
 */
const statuses = {
  submitted: { label: 'Richiesta inviata', tone: 'sky' },
  in_review: { label: 'In revisione', tone: 'amber' },
  needs_changes: { label: 'Da aggiornare', tone: 'grey' },
} as const;

export function VerificationStatusChip({ status }: Pick<VerificationReviewRequest, 'status'>) {
  return <StatusPill tone={statuses[status].tone}>{statuses[status].label}</StatusPill>;
}

function VerificationBadgeChip({ isActive }: { isActive: boolean }) {
  return (
    <StatusPill tone={isActive ? 'green' : 'red'} icon={VerifiedIcon}>
      {isActive ? 'Badge attivo' : 'Badge sospeso'}
    </StatusPill>
  );
}

interface RequestRowProps {
  request: VerificationReviewRequest;
  disabled: boolean;
  onOpen(): void;
}

export function VerificationRequestRow({ request, disabled, onOpen }: RequestRowProps) {
  // Any type other than `update` reads as a first verification.
  const kind = request.request_type === 'update' ? 'Aggiornamento' : 'Prima verifica';
  return (
    <Card as="article" aria-label={legalTitle(request)} className="flex flex-col gap-3">
      <div className="flex items-start gap-3">
        <div className="min-w-0 grow">
          <h3 className="text-base font-semibold break-words">{legalTitle(request)}</h3>
          <p className="text-muted">{publicNameLine(request)}</p>
          <p className="text-xs text-muted">
            {kind} · {formatDate(request.created_date)}
          </p>
        </div>
        <VerificationStatusChip status={request.status} />
      </div>
      <div className="flex items-end gap-3">
        <div className="min-w-0 grow text-xs">
          <p className="truncate tabular-nums">{request.vat_number}</p>
          <p className="truncate">{request.pec}</p>
        </div>
        <Button size="sm" disabled={disabled} onClick={onOpen}>
          Visualizza
        </Button>
      </div>
    </Card>
  );
}

interface CompanyCardProps {
  company: VerifiedCompanyRow;
  /**
   * The panel sets this on all cards while a decision is being saved. The card that is `busy`
   * ignores it for its badge button, which is then busy and not disabled.
   */
  disabled: boolean;
  /** Its own badge is being changed. */
  busy: boolean;
  onSuspend(): void;
  onReactivate(): void;
  /**
   * Without it the view button is still drawn, and a press does nothing.
   */
  onView?(companyId: string): void;
}

/**
 * The rest element gathers the three handlers as `on`, which keeps them apart from the data.
 */
export function VerifiedCompanyCard({ company, disabled, busy, ...on }: CompanyCardProps) {
  const { company_name, company_alias } = company;
  // Whatever is not `active` counts as suspended, for the chip and for the colour, label and
  // handler of the badge button alike.
  const isActive = company.badge_status === 'active';
  return (
    <Card as="article" aria-label={legalTitle(company)} className="flex flex-col gap-3">
      <div className="flex items-start gap-3">
        <div className="min-w-0 grow">
          <h3 className="text-base font-semibold break-words">{legalTitle(company)}</h3>
          <p className="break-words text-muted">
            {company_alias ? `${company_name} · @${company_alias}` : company_name}
          </p>
          <p className="text-xs text-muted">
            Ultima verifica: {formatDate(company.last_verified_at)}
          </p>
          <p className="text-xs tabular-nums">{company.vat_number}</p>
        </div>
        <VerificationBadgeChip isActive={isActive} />
      </div>
      <div className="flex justify-end gap-2">
        <Button size="sm" disabled={disabled} onClick={() => on.onView?.(company.company_id)}>
          Visualizza
        </Button>
        <Button
          size="sm"
          variant="outline"
          tone={isActive ? 'red' : 'sky'}
          busy={busy}
          disabled={disabled && !busy}
          onClick={isActive ? on.onSuspend : on.onReactivate}
        >
          {isActive ? 'Sospendi badge' : 'Riattiva badge'}
        </Button>
      </div>
    </Card>
  );
}
