/*
 * Renders two read-only sections of a talent's sheet: how the talent's declarations compare with a
 * focus, and the evidence shared for their skills. Both take data through props and keep no state,
 * so what they show depends on the checks already run in `radarWorker.records.ts`. Criteria flow
 * from `TalentComparison` into one `Criterion` row each, where the status picks both the pill's
 * tone and its label. Evidence flows through `TalentEvidence`, which lists sources per skill and
 * asks `standingOf` for the line under each source.
 */
import type { Tone } from '#core/display/tone.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  evidenceSourceLabels,
  evidenceStatusLabels,
  listOrUnavailable,
  radarComparisonLabels,
  requirementImportanceLabel,
} from './radarLabels.records.ts';
import type { EvidenceSource, RadarCriterion, RadarEvidence } from './radarWorker.records.ts';

/** None is red: a difference is no verdict. */
const tones: Record<RadarCriterion['status'], Tone> = {
  unknown: 'grey',
  same: 'green',
  different: 'amber',
  declared: 'sky',
  declared_at_least: 'green',
  declared_below: 'amber',
};

/**
 * An empty list gets a sentence inside the card instead of rows. Criteria carry no id of their
 * own, so rows are keyed by position, which works because a `Criterion` keeps no state that could
 * stick to the wrong row after a reorder.
 */
export function TalentComparison({ criteria }: { criteria: readonly RadarCriterion[] }) {
  return (
    <section aria-label="Confronto dichiarazioni" className="flex flex-col gap-2">
      <SectionHeading level={3}>Confronto delle dichiarazioni</SectionHeading>
      <p className="text-xs text-muted">
        La località è confrontata come testo, senza calcolare distanze o disponibilità a spostarsi.
        I livelli restano dichiarazioni. Le evidenze documentano la competenza senza certificare il
        livello richiesto.
      </p>
      <Card list>
        {criteria.length === 0 && <p className="p-3">Nessun criterio confrontabile impostato.</p>}
        {criteria.map((criterion, place) => (
          <Criterion key={place} {...criterion} />
        ))}
      </Card>
      <p className="text-xs text-muted">
        Un dato assente o non condiviso non indica una mancanza. Esperienza, compensi, preferenze
        contrattuali, e soft skill non sono valutati in questo confronto. Nessuna selezione o
        esclusione è automatica.
      </p>
    </section>
  );
}

/**
 * The rest parameter `skill` gathers the members that are read only when `kind` is 'skill', so a
 * 'location' or 'categories' row never touches them. The cast on `evidence_status` relies on
 * `checkRadarComparison`, which accepts a skill criterion only if that member equals 'unknown',
 * 'supported' or 'verified' as worked out from the worker. `expected` and `actual` have no such
 * check and therefore go through `listOrUnavailable`.
 */
function Criterion({ kind, label, status, expected, actual, ...skill }: RadarCriterion) {
  return (
    <div className="p-3">
      <p className="mb-1 flex flex-wrap items-center justify-between gap-x-3 gap-y-1 font-semibold">
        {label}
        <span className="sr-only"> · </span>
        <StatusPill tone={tones[status]}>{radarComparisonLabels[status]}</StatusPill>
      </p>
      <p>
        <span className="text-muted">Richiesto:</span> {listOrUnavailable(expected)}
      </p>
      <p>
        <span className="text-muted">Condiviso:</span> {listOrUnavailable(actual)}
      </p>
      {kind === 'skill' && (
        <p className="mt-1 text-xs text-muted">
          {requirementImportanceLabel(skill.mandatory)}
          {skill.evidence_required === true && ' · Evidenza richiesta'} ·{' '}
          {evidenceStatusLabels[skill.evidence_status as keyof typeof evidenceStatusLabels]}
        </p>
      )}
    </div>
  );
}

/**
 * A supported source has no basis to name, so it returns early with the shared label.
 */
function standingOf({ status, verification_basis }: EvidenceSource): string {
  if (status === 'supported') return evidenceStatusLabels.supported;
  // Here the status is 'verified', and the rule on `evidenceSource` then leaves just 'human_test'
  // or 'admin_review'. A third basis added there would be worded as an administrator's check until
  // this line learns it.
  return verification_basis === 'human_test'
    ? 'Prova pratica valutata da una persona'
    : 'Fonte verificata da un amministratore';
}

/**
 * Missing evidence and the state 'unavailable' both end in the closing paragraph about access.
 * Evidence that is available but has no skills is a separate case with its own sentence, so the
 * two are not confused. Skill names can serve as keys because `radarEvidence` demands distinct
 * ones.
 */
export function TalentEvidence({ evidence }: { evidence: RadarEvidence | undefined }) {
  return (
    <section aria-label="Evidenze condivise" className="flex flex-col gap-2">
      <SectionHeading level={3}>Evidenze condivise per il Radar</SectionHeading>
      {evidence?.state === 'available' ? (
        <>
          <p className="text-xs text-muted">
            Fino a 5 fonti per competenza, autorizzate dal Worker. Un documento collegato non
            equivale a una verifica.
          </p>
          <Card list>
            {evidence.skills.length === 0 && (
              <p className="p-3">
                Nessuna evidenza valutabile con i consensi attuali. Non indica una mancanza di
                competenza.
              </p>
            )}
            {evidence.skills.map(({ name, sources }) => (
              <div key={name} className="flex flex-col gap-1 p-3">
                <p className="font-semibold">{name}</p>
                {sources.map((source, place) => (
                  <p key={place}>
                    {evidenceSourceLabels[source.type]} · {source.title}
                    <span className="block text-xs text-muted">{standingOf(source)}</span>
                  </p>
                ))}
              </div>
            ))}
          </Card>
          <p className="text-xs text-muted">
            Recensioni, referenze ed endorsement non sono ancora inclusi.
          </p>
        </>
      ) : (
        <p className="text-muted">
          Le evidenze sono disponibili nel percorso Carriera per titolari, amministratori e
          recruiter autorizzati.
        </p>
      )}
    </section>
  );
}
