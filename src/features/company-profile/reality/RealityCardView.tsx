/*
 * Renders a company's statement about its working conditions as a column of collapsible sections,
 * or nothing when the payload offers no card. The payload splits in two: the card feeds the
 * sections the company declares, while the evidence goes only to Observed, whose sections carry
 * another source badge. Codes become Italian words through labelOf and the vocabulary, and free
 * text is printed as it stands. Nothing here fetches or keeps state, so the output follows from
 * the payload alone.
 */
import { counted } from '#core/display/format.ts';
import { ValueTile } from '#features/jobs/cards/ValueTile.tsx';
import {
  AgreementIcon,
  CheckIcon,
  GrowthIcon,
  InfoIcon,
  JobsIcon,
  PeopleIcon,
  ShowIcon,
  VerifiedIcon,
} from '#ui/icons.ts';
import type { CompanyRealityCard } from './realityCard.records.ts';
import {
  identityLabel,
  type RealityCardPayload,
  type RealityEvidence,
  unavailable,
  workHistoryLabel,
} from './realityLabels.records.ts';
import {
  DeclaredValuesList,
  RealityFact,
  RealitySection,
  TransparencyRow,
} from './RealityPieces.tsx';
import { labelOf, realityCardVocabulary as words } from './vocabulary.records.ts';

type CardProps = { card: CompanyRealityCard };
/**
 * These members hold lists of codes and have a table of the same name in the vocabulary, so one
 * name can pick both the values and their labels.
 */
type Coded = 'work_modes' | 'contract_types' | 'schedule_models' | 'work_values' | 'growth_support';

/** The whole statement, section by section. */
export function RealityCardView({
  payload: { available, card, evidence = {} },
}: {
  /**
   * The empty default stands in for a missing evidence, so that Observed can take it apart and
   * show its fallbacks.
   */
  payload: RealityCardPayload;
}) {
  // A card that comes along with available set to false stays hidden. The second test also lets
  // everything below read the card without null checks.
  if (!available || !card) return null;
  // Called as a plain function during render, so it can read the card directly. The list is an
  // element and therefore truthy, which means RealityFact keeps the label even for an empty list:
  // work_modes of ['hybrid'] shows "Ibrido", and [] shows "Non dichiarato" under the same label.
  const declared = (label: string, field: Coded) => (
    <RealityFact label={label}>
      <DeclaredValuesList values={card[field]} labels={words[field]} />
    </RealityFact>
  );
  // Empty answers are treated in two ways. Free text that is empty takes its label away with it,
  // while code lists and overtime stay and say that nothing was declared. Benefits need their
  // length test for this: it passes false to RealityFact, which then drops the label, where an
  // empty list would have printed "Non dichiarato". They get no labels, since they are the
  // company's own words. The overtime policy is not checked on arrival, so labelOf is given a
  // fallback for a missing or unknown code.
  return (
    <div className="divide-y divide-line border-t border-line">
      <RealitySection icon={JobsIcon} title="Condizioni di lavoro" defaultOpen>
        {declared('Modalità', 'work_modes')}
        {declared('Contratti e collaborazioni', 'contract_types')}
        {declared('Orari', 'schedule_models')}
        <RealityFact label="Flessibilità">{card.flexibility_policy}</RealityFact>
        <RealityFact label="Lavoro da remoto">{card.remote_policy}</RealityFact>
        <RealityFact label="Straordinari">
          <p>
            {labelOf(
              words.overtime_policy,
              card.overtime_policy,
              words.overtime_policy.not_declared,
            )}
          </p>
          {card.overtime_details && <p className="text-muted">{card.overtime_details}</p>}
        </RealityFact>
      </RealitySection>
      <Selection card={card} />
      <Commitments card={card} />
      <RealitySection icon={GrowthIcon} title="Crescita, valori e benefici">
        {declared('Valori', 'work_values')}
        {declared('Crescita', 'growth_support')}
        <RealityFact label="Benefici">
          {card.benefits.length > 0 && <DeclaredValuesList values={card.benefits} />}
        </RealityFact>
      </RealitySection>
      <Observed evidence={evidence} />
      {card.reality_note && (
        <RealitySection icon={InfoIcon} title="Informazioni finali">
          <p className="wrap-anywhere whitespace-pre-line">{card.reality_note}</p>
        </RealitySection>
      )}
      <p className="p-4 text-xs text-muted">
        La Ririzud Izad aumenta la trasparenza ma non certifica automaticamente ogni dichiarazione.
        I dati verificati sono indicati separatamente.
      </p>
    </div>
  );
}

/**
 * Shows the hiring stages in the order of the card, then two tiles that are there even when the
 * company has declared nothing.
 */
function Selection({ card }: CardProps) {
  const { hiring_stages: stages, response_target_days: days } = card;
  // A code that the vocabulary lacks is shown as itself. An empty list joins to an empty string,
  // which the tile below replaces with "Non dichiarato".
  const interviews = card.interview_formats.map((code) => labelOf(words.interview_formats, code));
  // Stages are free text and may repeat, so their position serves as the key. The response time is
  // unchecked in the card's schema, hence the test of both type and sign: 5 is written out as a
  // deadline in days, while 0, -3, "5" and null all read "Non dichiarato".
  return (
    <RealitySection icon={PeopleIcon} title="Processo di selezione">
      {stages.length === 0 ? (
        <p className="text-muted">Fasi non dichiarate.</p>
      ) : (
        <ol className="flex list-decimal flex-col gap-2 pl-6 wrap-anywhere marker:font-bold marker:text-accent">
          {[...stages.entries()].map(([step, stage]) => (
            <li key={step}>{stage}</li>
          ))}
        </ol>
      )}
      <div className="grid grid-cols-2 gap-2">
        <ValueTile
          label="Tempo di risposta"
          value={
            typeof days === 'number' && days > 0
              ? `Entro ${counted(days, 'giorno', 'giorni')}`
              : 'Non dichiarato'
          }
        />
        <ValueTile label="Colloqui" value={interviews.join(', ') || 'Non dichiarato'} />
      </div>
    </RealitySection>
  );
}

/**
 * Lists only the commitments that the company has taken on; one that it left out or declined is
 * not mentioned by name.
 */
function Commitments({ card }: CardProps) {
  // Both false and undefined fall away here: { human_review: true, data_minimization: false }
  // leaves one pair and so one line in the list.
  const taken = Object.entries(card.candidate_commitments).filter(([, isTaken]) => isTaken);
  return (
    <RealitySection icon={AgreementIcon} title="Impegni verso chi si candida">
      {taken.length === 0 ? (
        <p className="text-muted">Nessun impegno specifico pubblicato.</p>
      ) : (
        <ul className="flex flex-col gap-2">
          {taken.map(([code]) => (
            <li key={code} className="flex gap-2">
              <CheckIcon className="shrink-0 text-green-ink" />
              {labelOf(words.candidate_commitments, code)}
            </li>
          ))}
        </ul>
      )}
      <RealityFact label="Accessibilità">{card.accessibility_commitment}</RealityFact>
      <RealityFact label="Inclusione">{card.inclusion_commitment}</RealityFact>
    </RealitySection>
  );
}

/**
 * Reads the evidence and never the card. Each member may be missing, and each then ends in a text
 * of its own instead of an error.
 */
function Observed({ evidence }: { evidence: RealityEvidence }) {
  // Without the default, reading a state from a missing opportunity_transparency would throw. With
  // it, all four states are undefined and their rows say "Non disponibile".
  const {
    opportunity_transparency: inJobs = {},
    professional_references,
    public_projects,
  } = evidence;
  // The counts use ?? because zero is an answer: a verified_count of 0 prints "0", while null or a
  // missing object prints "Non disponibile". Both sections pass a source, since the badge would
  // otherwise call them declared by the company.
  return (
    <>
      <RealitySection icon={ShowIcon} title="Trasparenza degli annunci" source="derived">
        <dl className="divide-y divide-line">
          <TransparencyRow label="Modalità di lavoro" state={inJobs.work_mode} />
          <TransparencyRow label="Tipo di contratto" state={inJobs.contract} />
          <TransparencyRow label="Compenso" state={inJobs.compensation} />
          <TransparencyRow label="Località" state={inJobs.location} />
        </dl>
        <p className="text-xs text-muted">
          Mostra se le informazioni dichiarate sono presenti anche negli annunci pubblici. Non è un
          voto.
        </p>
      </RealitySection>
      <RealitySection icon={VerifiedIcon} title="Dati verificabili" source="evidence">
        <div className="grid grid-cols-2 gap-2">
          <ValueTile label="Identità" value={identityLabel(evidence.company_identity)} />
          <ValueTile
            label="Lavori completati"
            value={workHistoryLabel(evidence.verified_work_history)}
          />
          <ValueTile
            label="Referenze verificate"
            value={String(professional_references?.verified_count ?? unavailable)}
          />
          <ValueTile
            label="Progetti pubblici"
            value={String(public_projects?.count ?? unavailable)}
          />
        </div>
      </RealitySection>
    </>
  );
}
