/*
 * Presents the sheet in which workers manage the evidence behind their own skills. The chosen
 * source scope selects a workflow descriptor, the workflow loads a snapshot of catalog and Radar
 * preference, and the sections below work on that snapshot. Every command of those sections goes
 * through one wrapped `mutate`, which confirms a successful save. While a save runs, closing the
 * sheet, changing scope and refreshing are all held back.
 */
import { useState } from 'react';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { PracticalTestsDialog } from '../practical/PracticalTestsDialog.tsx';
import { ProofNotice } from '../workflow/ProofNotice.tsx';
import { useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import type { SourceScope } from './catalog.records.ts';
import {
  type EvidenceChoice,
  skillEvidenceDescriptor,
  type WorkerEvidenceService,
} from './evidenceCommands.records.ts';
import { LinkedSources, NewLink, TestConsents } from './EvidenceLinks.tsx';
import { RadarParticipationEditor } from './RadarParticipationEditor.tsx';

/**
 * Handed to the notice that reports the workflow's state; `refresh` also names the icon button
 * above the scopes.
 */
const texts = {
  loading: 'Caricamento delle prove…',
  unavailable: 'Prove non disponibili per questo profilo.',
  uncertain:
    'Il salvataggio non è confermato. Aggiorna per verificare il risultato prima di riprovare.',
  refresh: 'Aggiorna prove',
};

/**
 * `as const` keeps the values as literal types, so that they still fit `SourceScope` where the
 * picked one is stored.
 */
const scopes = [
  { value: 'profile', label: 'Fonti del profilo' },
  { value: 'practical_tests', label: 'Prove pratiche verificate' },
] as const;

/**
 * Keyed by scope, so adding a scope without its explanation fails to compile.
 */
const explanations: Record<SourceScope, string> = {
  profile:
    'Portfolio, certificazioni, formazione ed esperienze presenti nel profilo. Una certificazione importata non costituisce una verifica indipendente nel Radar.',
  practical_tests:
    'Solo prove con esito verificato. Prima scegli i consensi della prova; poi quelli del collegamento. Riattivare un consenso non riattiva automaticamente i collegamenti revocati.',
};

interface SkillEvidenceManagerProps extends ProofBinding<WorkerEvidenceService> {
  open: boolean;
  ownedWorkerId: string | null;
  onClose(): void;
}

export default function SkillEvidenceManager(props: SkillEvidenceManagerProps) {
  const { accountId, scope, service, open, ownedWorkerId, onClose } = props;
  // Picking the scope that is already set would leave this state unchanged and cause no new read,
  // so the control calls `refresh` in that case.
  const [sourceScope, setSourceScope] = useState<SourceScope>('profile');
  // Both parts are needed: the active context must be a worker, and that worker must be the owned
  // one. An id that matches under another type of context does not count.
  const isOwner = scope.context_type === 'worker' && scope.context_id === ownedWorkerId;
  // `open` comes after the spread to override the sheet's own flag. For anyone but the owner the
  // workflow is told that it is closed, even while the sheet is open. The descriptor's key
  // contains the scope, which keeps the two catalogs apart.
  const workflow = useProofWorkflow(
    { ...props, open: open && isOwner },
    skillEvidenceDescriptor(sourceScope),
  );
  // `mutate` must follow the spread to replace the workflow's own. The result is returned
  // unchanged because the editors below rely on it to decide whether to reset their unsaved
  // values.
  const proofs = {
    ...workflow,
    /** Most saves change nothing that can be seen. */
    async mutate(choice: EvidenceChoice) {
      const isSaved = await workflow.mutate(choice);
      if (isSaved) toast.success('Modifica salvata');
      return isSaved;
    },
  };
  // Null until there is a snapshot, and then only the notice stands where the sections would be.
  const { data } = proofs;
  // The sheet itself is rendered for everyone, but its content only for the owner. `onClose` is
  // ignored during a save, so the worker stays to see the outcome. The dialog for practical tests
  // works outside this workflow, hence its `onChanged` calls `refresh`: a change made there may
  // alter the tests and revisions listed here.
  return (
    <Sheet
      editor
      open={open}
      height={92}
      data-editor-section="evidence"
      data-no-swipe-back=""
      title="Prove delle competenze"
      closeLabel="Chiudi prove"
      onClose={() => !proofs.saving && onClose()}
    >
      {isOwner && (
        <div className="flex flex-col gap-4">
          <p className="text-pretty text-muted">
            Collega una fonte reale, scegli la privacy e salva. Ogni salvataggio è immediato:
            chiudere non annulla le modifiche confermate.
          </p>
          <Card className="flex flex-col items-start gap-3">
            <SectionHeading
              level={3}
              text="Apri le proposte, rispondi o invia la consegna per la revisione umana."
            >
              Hai ricevuto una prova pratica?
            </SectionHeading>
            <PracticalTestsDialog
              {...{ accountId, scope, service }}
              canOpen={!proofs.saving}
              trigger={{ size: 'sm' }}
              onChanged={proofs.refresh}
            />
          </Card>
          <SectionHeading
            level={3}
            className="mt-2"
            text="La privacy della fonte prevale sempre. Collegare una fonte non significa verificarla."
            action={
              <IconButton
                icon={RetryIcon}
                label={texts.refresh}
                disabled={proofs.saving}
                onClick={proofs.refresh}
              />
            }
          >
            1. Scegli e collega una fonte
          </SectionHeading>
          <Segmented
            label="Fonti"
            className="auto-cols-auto!"
            items={scopes}
            value={sourceScope}
            disabled={proofs.saving}
            onValueChange={(next) =>
              next === sourceScope ? proofs.refresh() : setSourceScope(next)
            }
          />
          <Card flush>
            <Disclosure title="Come funzionano privacy e verifiche">
              <p className="text-muted">
                La privacy della fonte prevale sempre sulla visibilità scelta qui. La popolarità e
                il numero di conferme non costituiscono una verifica.
              </p>
              <p className="mt-2 text-muted">
                {explanations[sourceScope]} Referenze e conferme sociali si gestiscono
                separatamente.
              </p>
            </Disclosure>
          </Card>
          <ProofNotice proofs={proofs} texts={texts} />
          {data && (
            <>
              <TestConsents catalog={data.catalog} proofs={proofs} />
              <NewLink catalog={data.catalog} proofs={proofs} />
              <LinkedSources catalog={data.catalog} proofs={proofs} />
              <Note>
                Il Radar è facoltativo. Collegare o verificare una fonte non ne autorizza
                automaticamente l’uso.
              </Note>
              <RadarParticipationEditor radar={data.radar} proofs={proofs} />
            </>
          )}
        </div>
      )}
    </Sheet>
  );
}
