/*
 * Shows the endorsements a worker has accepted and made public, without any action on them. The
 * workflow loads the list through the public descriptor, ProofNotice reports on its state, and the
 * section itself appears only once there is at least one row.
 */
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { ProofNotice } from '../workflow/ProofNotice.tsx';
import { useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import {
  type EndorsementService,
  publicEndorsementDescriptor,
} from './endorsementCommands.records.ts';

const title = 'Conferme professionali delle competenze';
const texts = {
  loading: 'Caricamento conferme professionali…',
  unavailable: 'Conferme professionali non disponibili.',
  refresh: 'Riprova conferme',
};

export default function PublicEndorsementsSection(runtime: ProofBinding<EndorsementService>) {
  const proofs = useProofWorkflow(runtime, publicEndorsementDescriptor);
  // Missing data counts as an empty list, so neither loading nor failure leaves a bare heading.
  const endorsements = proofs.data?.endorsements ?? [];
  // The skill name needs no fallback to the key here: the check on a list_public reply refuses a
  // row without a name.
  return (
    <>
      <ProofNotice proofs={proofs} texts={texts} quiet />
      {endorsements.length > 0 && (
        <section aria-label={title} className="flex flex-col gap-3">
          <SectionHeading text="Opinioni approvate dei collegamenti professionali. Non sono verifiche indipendenti e non incidono automaticamente sul Radar.">
            {title}
          </SectionHeading>
          <div className="grid grid-cols-1 gap-3 md:grid-cols-2">
            {endorsements.map(({ id, skill_name, author, comment }) => (
              <Card key={id} as="article" className="wrap-anywhere">
                <h3 className="font-semibold">{skill_name}</h3>
                <p className="text-xs text-muted">Confermata da {author.name}</p>
                {comment && <p className="mt-2 whitespace-pre-line">{comment}</p>}
              </Card>
            ))}
          </div>
        </section>
      )}
    </>
  );
}
