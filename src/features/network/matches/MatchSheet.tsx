/*
 * Shows one chosen match in a sheet, with its conditions and the steps open to the current side.
 * MatchSheet decides between a failure, a wait and the match itself, and only the last brings in
 * MatchDetails and MatchActions. Reading, closing and registering interest all go through the
 * shared matches object, so the sheet keeps no copy of its own. The flags on the match decide
 * which actions appear; they are not worked out here.
 */
import { formatDate } from '#core/display/format.ts';
import { formatJobPay } from '#features/jobs/announcement/labels.records.ts';
import { JobApplicationControl } from '#features/jobs/applications/JobApplicationControl.tsx';
import { JobConditionsSummary } from '#features/jobs/cards/JobConditionsSummary.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { MatchIcon, StarIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Overlined } from '#ui/overlays/Overlined.tsx';
import { TwoPlaceholders } from '../radar/RadarPieces.tsx';
import { counterpartName, type SmartMatch } from './match.records.ts';
import { MatchScoreBadge, MatchStatusPill } from './MatchPieces.tsx';
import type { SmartMatches, SmartMatchesRuntime } from './useSmartMatches.ts';

/**
 * What the page lends to the sheet; the chosen match and its state are added to it from
 * SmartMatches.
 */
interface Host {
  matches: SmartMatches;
  runtime: SmartMatchesRuntime;
  isSending: boolean;
}

/**
 * The three bodies exclude one another, with failure tested first: a failed reading hides a match
 * that is still present, and no action can be taken on it. Retrying chooses the same id again,
 * which works without a match because the id is held separately.
 */
export function MatchSheet(props: Host & NonNullable<SmartMatches['selected']>) {
  const { id, match, failure, matches, runtime } = props;
  return (
    <Sheet
      editor
      title={
        <Overlined over="Smart Matches">
          {match?.job.title ?? 'Suggerimento professionale'}
        </Overlined>
      }
      description="Verifica condizioni e destinatario prima di proseguire."
      onClose={matches.close}
    >
      {failure && (
        <ErrorBox retryLabel="Rileggi suggerimento" onRetry={() => matches.choose(id)}>
          {failure}
        </ErrorBox>
      )}
      {!failure && !match && <TwoPlaceholders label="Verifica del suggerimento…" height="h-32" />}
      {!failure && match && (
        <div className="flex flex-col gap-4">
          <MatchDetails match={match} isWorker={runtime.scope.context_type === 'worker'} />
          <MatchActions {...props} match={match} />
        </div>
      )}
    </Sheet>
  );
}

/**
 * Meant to be read before acting, so it holds no controls.
 */
function MatchDetails({ match, isWorker }: { match: SmartMatch; isWorker: boolean }) {
  const { job } = match;
  // The reasoning note appears only when there is a text, and its line breaks are kept. Place and
  // pay are filtered before joining, so a missing place leaves just the pay with no stray dot. Any
  // scope other than 'flash' is labelled as career.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <p className="basis-full text-base font-semibold">
          {counterpartName(match, isWorker)} ·{' '}
          {match.opportunity_scope === 'flash' ? 'Lavoro Flash' : 'Carriera'}
        </p>
        <MatchScoreBadge score={match.match_score} />
        <MatchStatusPill status={match.status} />
      </div>
      {match.ai_reasoning && (
        <Note icon={MatchIcon} title="Perché questo suggerimento?" className="whitespace-pre-line">
          {match.ai_reasoning}
        </Note>
      )}
      <p className="text-xs text-muted">
        Disponibile fino al {formatDate(match.expires_at, 'dateTime')}. Il suggerimento non
        determina una decisione di assunzione.
      </p>
      <p className="font-semibold">
        {[job.location, formatJobPay(job)].filter(Boolean).join(' · ')}
      </p>
      <JobConditionsSummary job={job} />
      <p className="wrap-break-word whitespace-pre-line">{job.description}</p>
    </>
  );
}

/**
 * Each action has its own condition, so several can show at once, or none. While isSending is true
 * all of them are blocked, but they stay where they are.
 */
function MatchActions({ match, matches, runtime, isSending }: Host & { match: SmartMatch }) {
  const { accountId, scope, onOpenApplication } = runtime;
  const { application_id, job } = match;
  const isWorker = scope.context_type === 'worker';
  // A worker applies and a company makes an offer, through different services. If the one for this
  // side is absent, the proposal control is left out even when can_propose is true.
  const service = isWorker ? runtime.applicationService : runtime.offerService;
  // The output element is always mounted and hidden while empty, so the confirmation arrives in a
  // live region that already exists. Opening an application first asks matches.live() and does
  // nothing on a falsy answer. A disabled fieldset disables the form controls inside it without
  // unmounting them. The recipient is named only by a company; a worker passes null.
  return (
    <>
      {match.can_interest && (
        <Button variant="outline" icon={StarIcon} busy={isSending} onClick={matches.interest}>
          {isSending ? 'Registrazione interesse…' : 'Esprimi interesse'}
        </Button>
      )}
      <output className="empty:hidden">
        {match.own_interest && <Note tone="green">Il tuo interesse è registrato.</Note>}
      </output>
      {application_id && (
        <Button
          variant="filled"
          disabled={isSending}
          onClick={() => matches.live() && onOpenApplication(application_id)}
        >
          Apri proposta
        </Button>
      )}
      {match.can_propose && service && (
        // Stays mounted meanwhile, with the message that is being written in it.
        <fieldset disabled={isSending} className="min-w-0">
          <JobApplicationControl
            {...{ accountId, scope, service, onOpenApplication }}
            job={{ ...job, revision: job.revision! }}
            onReload={async () => matches.choose(match.id)}
            recipientId={isWorker ? null : match.worker_profile_id}
          />
        </fieldset>
      )}
    </>
  );
}
