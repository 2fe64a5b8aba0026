/*
 * Shows the practical tests of the active profile in a sheet and lets each side act on them. A
 * single `usePracticalTests` result holds the list, the phase and any pending proposal, and goes
 * down to the proposal form and to each card. `Tests` is rendered once the list is there; before
 * that only the notices can appear.
 */
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon, TestIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { ProofNotice, ReadOnlyNote } from '../workflow/ProofNotice.tsx';
import type { PracticalTestList } from './practicalTest.records.ts';
import { PracticalTestCard } from './PracticalTestCard.tsx';
import { PracticalTestProposalForm } from './PracticalTestProposalForm.tsx';
import {
  type PracticalTests,
  type PracticalTestsBinding,
  usePracticalTests,
} from './usePracticalTests.ts';

const texts = {
  loading: 'Caricamento prove pratiche…',
  unavailable: 'Prove pratiche non disponibili o permessi cambiati. Aggiorna gli accessi.',
  uncertain: 'Risultato non confermato. Aggiorna per verificare prima di riprovare.',
  refresh: 'Aggiorna prove pratiche',
};

interface PracticalTestsSheetProps extends PracticalTestsBinding {
  open: boolean;
  workerName?: string;
  skills?: readonly string[];
  /**
   * Compared with the worker of each test, to tell whether viewers would be judging their own
   * work.
   */
  ownWorkerId?: string | undefined;
  onConfirmed(): void;
  onClose(): void;
}

export default function PracticalTestsSheet(props: PracticalTestsSheetProps) {
  // Sharing this one result keeps the form and the cards on the same saving and lock state.
  // `onConfirmed` lets the dialog remember a change and report it on closing.
  const tests = usePracticalTests(props, props.onConfirmed);
  // The general notice gives way only when a proposal is pending and the list is loaded, because
  // `Tests` then shows a notice of its own. Without a list `Tests` is absent, so the general one
  // must stay.
  return (
    <Sheet
      editor
      data-no-swipe-back=""
      title="Prove pratiche"
      description="Proposta, risposta, consegna e revisione umana. Ogni azione conferma la modifica sul server."
      closeLabel="Chiudi prove pratiche"
      onClose={props.onClose}
    >
      <div className="flex flex-col gap-4">
        {tests.phase === 'waiting' && <Note>Seleziona un profilo professionale.</Note>}
        {!(tests.pendingProposal && tests.data) && <ProofNotice proofs={tests} texts={texts} />}
        {tests.data && <Tests {...props} tests={tests} list={tests.data} />}
      </div>
    </Sheet>
  );
}

function Tests(
  props: PracticalTestsSheetProps & { tests: PracticalTests; list: PracticalTestList },
) {
  const { tests, list, workerId, workerName, skills, source, initialTestId } = props;
  // The assertion leans on `Tests` being rendered only with a loaded list. The cards would treat
  // an absent side as not the worker's.
  const side = props.scope.context_type!;
  // Without a chosen worker a company sees the list but no form, as there is nobody to propose to.
  const mayPropose = side === 'company' && Boolean(workerId) && list.canManage;
  // While a proposal awaits confirmation its notice takes the place of the form, so no second one
  // is started beside it. Only those who can manage get the retry.
  return (
    <>
      {!list.canManage && <ReadOnlyNote />}
      {tests.pendingProposal && (
        <CommandNotice
          retryLabel="Verifica invio della proposta"
          busy={tests.saving}
          {...(list.canManage && { onRetry: tests.refresh })}
        >
          Una proposta inviata attende conferma. Questo controllo usa lo stesso invio e non crea una
          seconda proposta.
        </CommandNotice>
      )}
      {mayPropose && !tests.pendingProposal && (
        <PracticalTestProposalForm {...{ tests, workerName, skills, source }} />
      )}
      {list.items.length === 0 && (
        <Empty
          icon={TestIcon}
          title={
            initialTestId
              ? 'La prova non è disponibile per il profilo attivo.'
              : 'Nessuna prova pratica disponibile.'
          }
        />
      )}
      {list.reachedLimit && (
        <Note>
          Sono mostrate le {list.limit} prove più recenti. Per l’azienda puoi aprire le prove del
          singolo lavoratore dal suo profilo.
        </Note>
      )}
      {list.items.map((test) => (
        <PracticalTestCard
          key={test.id}
          {...{ test, tests, side }}
          canManage={list.canManage}
          isOwn={test.worker_context_id === props.ownWorkerId}
        />
      ))}
      {tests.phase === 'ready' && (
        <Button variant="plain" icon={RetryIcon} disabled={tests.saving} onClick={tests.refresh}>
          {texts.refresh}
        </Button>
      )}
    </>
  );
}
