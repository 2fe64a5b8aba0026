/*
 * Shows received references read-only: the cards get neither the owner view nor an action handler,
 * so they carry no buttons. The workflow hook loads the data through the public descriptor, and
 * the notice speaks for its state with the texts defined here.
 */
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { ProofNotice } from '../workflow/ProofNotice.tsx';
import { useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import { ReferenceCard, ReferenceList } from './ReferenceCard.tsx';
import { publicReferenceDescriptor, type ReferenceService } from './referenceCommands.records.ts';

const texts = {
  loading: 'Caricamento referenze…',
  unavailable: 'Referenze non disponibili.',
  refresh: 'Riprova referenze',
};

/** The references that a worker shows to visitors. */
export default function ProfessionalReferencesPanel(runtime: ProofBinding<ReferenceService>) {
  const proofs = useProofWorkflow(runtime, publicReferenceDescriptor);
  // Absent data counts as an empty list, so the whole section, heading included, stays out until
  // there is at least one reference to show.
  const references = proofs.data?.received ?? [];
  return (
    <>
      <ProofNotice proofs={proofs} texts={texts} quiet />
      {references.length > 0 && (
        <section aria-label="Referenze professionali" className="flex flex-col gap-3">
          <SectionHeading text="Opinioni dei collegamenti professionali. Le competenze citate non sono verificate in modo indipendente.">
            Referenze professionali
          </SectionHeading>
          <ReferenceList references={references} className="md:grid-cols-2">
            {(reference) => <ReferenceCard key={reference.id} reference={reference} />}
          </ReferenceList>
        </section>
      )}
    </>
  );
}
