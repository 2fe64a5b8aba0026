/*
 * Draws the dashboard as four numbered lists: observed signals, saved memories, draft simulations
 * and decided ones. It keeps no state and sends nothing itself; a press calls back to the page
 * with either a source key or an action paired with its row. One lock disables the buttons in all
 * four lists together. The third and fourth lists are two halves of the same simulations array,
 * split by status, so an approved draft moves down once fresh data arrives.
 */
import type { ReactNode } from 'react';
import { counted, formatDate } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ArchiveIcon, DraftIcon, GrowthIcon, type Icon, SuccessIcon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { MarketDashboard } from './market.records.ts';
import type { MarketDecision } from './MarketDecisionDialog.tsx';
import { marketDecisionReasons } from './marketRequests.records.ts';

/**
 * The keys double as the type of a row's scope, so a new scope needs its label here before a row
 * can carry it.
 */
const scopeLabels = { career: 'Carriera', flash: 'Flash' };
/**
 * Only decided rows are labelled from this table; drafts show their planned count instead.
 */
const statusLabels = {
  draft: 'Da revisionare',
  approved: 'Approvata come proposta',
  rejected: 'Rifiutata',
  revoked: 'Revocata',
};

interface MarketStepsProps {
  data: MarketDashboard;
  isLocked: boolean;
  /**
   * A signal has no id yet, so its source key is what identifies it. The other actions work on
   * stored rows and pass the whole row along.
   */
  onRemember(sourceKey: string): void;
  onDecide(decision: MarketDecision): void;
}

/** From what is observed to what was decided. */
export function MarketSteps({ data, isLocked, onRemember, onDecide }: MarketStepsProps) {
  // A plain function that returns an element, not a component: defining a component in here would
  // give it a new identity on each render and remount its buttons.
  const button = (label: string, onClick: () => void, tone?: 'red') => (
    <Button size="sm" tone={tone} disabled={isLocked} onClick={onClick}>
      {label}
    </Button>
  );
  // The two filters are exact opposites, so each simulation lands in one list only, in the order
  // received. With statuses draft, approved, draft, revoked, the third section gets two rows and
  // the fourth gets two.
  const drafts = data.simulations.filter(({ status }) => status === 'draft');
  const decided = data.simulations.filter(({ status }) => status !== 'draft');
  // The figures 5, 3 and 30 in the first note are written out by hand and match marketLimits, so a
  // change there must be repeated here. In the last list only an approved row has a button; for a
  // rejected or revoked one the child is false and Row leaves out the button area. A null reason
  // likewise gives no note.
  return (
    <>
      <MarketSection
        icon={GrowthIcon}
        title="1. Segnali osservati"
        note="Solo opportunità pubbliche degli ultimi 30 giorni: almeno 5 annunci e 3 profili che hanno pubblicato per gruppo. Nessun nome o recapito viene mostrato."
      >
        {data.signals.map((row) => (
          <Row
            key={row.source_key}
            scope={row.opportunity_scope}
            text={`${row.opportunities} opportunità · ${counted(row.publishers, 'profilo che ha', 'profili che hanno')} pubblicato`}
          >
            {button('Salva osservazione', () => onRemember(row.source_key))}
          </Row>
        ))}
      </MarketSection>
      <MarketSection icon={ArchiveIcon} title="2. Memoria del mercato">
        {data.memories.map((row) => (
          <Row
            key={row.id}
            scope={row.opportunity_scope}
            text={`${row.opportunities} opportunità · ${formatDate(row.observed_at)}`}
          >
            {button('Prepara simulazione', () => onDecide({ action: 'simulate', row }))}
          </Row>
        ))}
      </MarketSection>
      <MarketSection
        icon={DraftIcon}
        title="3. Simulazioni da revisionare"
        note="Il numero di iniziative è una tua ipotesi, non una previsione di risultati. Nessuna iniziativa viene avviata."
      >
        {drafts.map((row) => (
          <Row
            key={row.id}
            scope={row.opportunity_scope}
            text={`ipotesi di ${counted(row.planned_count, 'iniziativa', 'iniziative')} su ${row.opportunities} opportunità osservate`}
          >
            {button('Revisiona e approva', () => onDecide({ action: 'approve', row }))}
            {button('Revisiona e rifiuta', () => onDecide({ action: 'reject', row }), 'red')}
          </Row>
        ))}
      </MarketSection>
      <MarketSection icon={SuccessIcon} title="4. Decisioni registrate">
        {decided.map((row) => (
          <Row
            key={row.id}
            scope={row.opportunity_scope}
            text={statusLabels[row.status]}
            note={row.reason && marketDecisionReasons[row.reason]}
          >
            {row.status === 'approved' &&
              button('Revoca decisione', () => onDecide({ action: 'revoke', row }), 'red')}
          </Row>
        ))}
      </MarketSection>
    </>
  );
}

interface MarketSectionProps {
  icon: Icon;
  title: string;
  note?: string;
  /**
   * An array and not any node, because its length picks between the list and the empty text. Each
   * section passes a single map result, which is an array even with no rows; two maps side by side
   * would count as 2 and hide the empty text.
   */
  children: ReactNode[];
}

/**
 * The prop is renamed with a capital because JSX reads a lower-case tag as an HTML element.
 */
function MarketSection({ icon: Icon, title, note, children }: MarketSectionProps) {
  return (
    <Card as="section" list aria-label={title}>
      <header className="flex flex-col gap-1 p-4">
        <div className="flex items-center gap-2">
          <Icon className="shrink-0 text-sky-ink" />
          <SectionHeading>{title}</SectionHeading>
        </div>
        {note && <p className="text-xs text-muted">{note}</p>}
      </header>
      {children.length > 0 ? (
        <ul className="divide-y divide-line">{children}</ul>
      ) : (
        <p className="p-4 text-muted">Nessun elemento disponibile.</p>
      )}
    </Card>
  );
}

interface RowProps {
  scope: keyof typeof scopeLabels;
  text: string;
  /**
   * Null is allowed so that a row's own reason can pass straight through; no second line is drawn
   * then.
   */
  note?: string | null;
  children: ReactNode;
}

function Row({ scope, text, note, children }: RowProps) {
  return (
    <li className="flex flex-col gap-2 px-4 py-3 sm:flex-row sm:items-center">
      <div className="min-w-0 grow">
        <p>
          <span className="font-semibold">{scopeLabels[scope]}</span> · {text}
        </p>
        {note && <p className="text-xs text-muted">{note}</p>}
      </div>
      {children && <div className="flex shrink-0 flex-wrap gap-2">{children}</div>}
    </li>
  );
}
