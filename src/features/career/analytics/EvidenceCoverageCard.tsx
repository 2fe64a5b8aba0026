/*
 * Shows how many of a worker's skills have proofs behind them, as four counters and two
 * percentages. The card takes just the `summary` part of the evidence record and calculates
 * nothing, so the figures on screen are those the record carries. It holds no state, and its one
 * condition is the closing remark.
 */
import { VerifiedIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { Remark, Share } from '../figures/pieces.tsx';
import type { EvidenceAnalytics } from './evidenceAnalytics.records.ts';

/**
 * Verified, supported and unproven skills are separate groups, so of 10 skills with 2 verified and
 * 3 supported, 5 are left as unproven. The first percentage counts both proven groups, the second
 * the verified one alone.
 */
export function EvidenceCoverageCard({ evidence: { summary } }: { evidence: EvidenceAnalytics }) {
  return (
    <SectionCard icon={VerifiedIcon} title="Copertura delle prove">
      <p className="text-pretty text-muted">
        Misura quante competenze hanno fonti collegate o verificate. Non è un punteggio di valore e
        non aumenta automaticamente il ranking.
      </p>
      <Note>
        Dati parziali: il calcolo include profilo e test pratici. Recensioni, referenze ed
        endorsement saranno inclusi dopo la loro migrazione.
      </Note>
      <Counters
        className="grid-cols-2 sm:grid-cols-4"
        items={[
          ['Competenze', summary.total_skills],
          ['Verificate', summary.verified_skills, 'green'],
          ['Con prove', summary.supported_skills, 'sky'],
          ['Non dimostrate', summary.unproven_skills],
        ]}
      />
      <Share
        label="Copertura fonti"
        value={summary.evidence_coverage_percent}
        detail="Almeno una prova attiva"
      />
      <Share
        label="Copertura verificata"
        value={summary.verified_coverage_percent}
        detail="Almeno una fonte verificata"
      />
      {summary.unproven_skills > 0 && (
        <Remark>
          Le competenze non dimostrate restano valide dichiarazioni professionali. Aggiungere una
          prova serve a renderle più comprensibili, non a ottenere visibilità artificiale.
        </Remark>
      )}
    </SectionCard>
  );
}
