/*
 * Shows a person's or company's references in tabs and opens the dialogs for asking and writing.
 * `useProofWorkflow` supplies the data and is handed to the tabs and both dialogs, so they share
 * one saving state and one notice. The page keeps the reference as it was when its writing was
 * opened and compares it with the current row after each load. That comparison decides whether the
 * writing sheet stays, goes, or goes with a message.
 */
import { useEffect, useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { useLinked } from '#core/hooks/useLinked.ts';
import { isActingRole } from '#core/identity/scope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AddIcon, CloseIcon } from '#ui/icons.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { ProofNotice, ReadOnlyNote } from '../workflow/ProofNotice.tsx';
import { useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import type { ProfessionalReference, ReferencesData } from './reference.records.ts';
import { referenceDescriptor, type ReferenceService } from './referenceCommands.records.ts';
import { ReferenceRequestDialog } from './ReferenceRequestDialog.tsx';
import { type ReferenceTab, ReferenceTabs, tabOf, waitingRequests } from './ReferenceTabs.tsx';
import { ReferenceWriteDialog, writingKey } from './ReferenceWriteDialog.tsx';

const texts = {
  loading: 'Caricamento referenze…',
  unavailable: 'Referenze non disponibili per questo profilo.',
  uncertain: 'Esito non confermato. Verifica le referenze prima di riprovare.',
  refresh: 'Aggiorna referenze',
};

/**
 * Whatever is not named in the page's parameters is gathered into `runtime` and goes to the
 * workflow.
 */
interface ReferencesPageProps extends ProofBinding<ReferenceService> {
  /** The person's own worker profile, also while they act for a company. */
  ownWorkerId?: string | undefined;
  onProfile(workerId: string): void;
  onClose(): void;
}

export default function ReferencesPage({
  ownWorkerId,
  onProfile,
  onClose,
  ...runtime
}: ReferencesPageProps) {
  const proofs = useProofWorkflow(runtime, referenceDescriptor);
  const [isAsking, setAsking] = useState(false);
  // A snapshot from the moment of opening. Its revision is the measure for the comparisons below,
  // so it must not be replaced by the refreshed row.
  const [opened, setOpened] = useState<ProfessionalReference | null>(null);
  const { data } = proofs;
  const mayAct = isActingRole(runtime.scope.role);
  const isCompany = runtime.scope.context_type === 'company';
  // Companies start with what they have to write, as references are given to workers alone. The
  // scope sets just the first tab; later changes come from a press or a link.
  const [tab, setTab] = useState<ReferenceTab>(isCompany ? 'write' : 'received');
  // The callback reads `data!`, so it relies on the second argument, which tells the hook whether
  // data has been loaded.
  useLinked('reference_id', data !== null, (id) => {
    const found = tabOf(data!, id);
    // What somebody else accepted stands on their page.
    const accepted = data!.to_write.find((one) => one.id === id && one.status === 'accepted');
    // A tab that holds the reference wins. Next comes an accepted one this context wrote, which
    // leads to its target's profile if the target id is known. A link that matches neither ends in
    // the message.
    if (found) setTab(found);
    else if (accepted?.target_context_id) onProfile(accepted.target_context_id);
    else toast.error('Questa referenza non è più disponibile.');
  });
  // Looked up again on each render, so a refresh shows here at once. With nothing opened the id is
  // undefined and no row matches.
  const row = data?.to_write.find(({ id }) => id === opened?.id);
  // By its revision, or the sheet would open by itself when the same person asks again.
  const isWanted = row?.status === 'requested' && row.revision === opened?.revision;
  // Another device was quicker: what was written here stays, and a press says why it cannot be sent.
  const isLate = row?.status === 'submitted' && keptForms.isDirty(writingKey(proofs, row));
  // The dialog gets the current row, not the snapshot. Opened at revision 3, withdrawn at 4 and
  // asked again at 5, the row is `requested` once more, but 5 differs from 3 and the sheet stays
  // shut.
  const writing = opened && (isWanted || isLate) ? row : null;
  // Each step raises the revision by one, so a request opened at 3 and then withdrawn stands at 4.
  // A withdrawal at 6 belongs to a later request and is not reported for this one.
  const isWithdrawn =
    row?.status === 'withdrawn' && opened !== null && row.revision === opened.revision + 1;
  // Depending on the boolean, not on the row, keeps further refreshes of the same withdrawn row
  // from repeating the message.
  useEffect(() => {
    if (isWithdrawn) toast.error('La richiesta non è più disponibile.');
  }, [isWithdrawn]);
  // One element for three places: the page body shows it while no dialog is open, otherwise the
  // open dialog does.
  const notice = <ProofNotice proofs={proofs} texts={texts} />;
  // Every phase but loading counts as ready, so the notice can also appear when there is no data.
  const isReady = proofs.phase !== 'loading';
  return (
    <Page aria-label="Referenze professionali" isReady={isReady}>
      <PageHeader
        eyebrow="Identità professionale"
        title="Referenze"
        actions={<IconButton icon={CloseIcon} label="Chiudi referenze" onClick={onClose} />}
        refresh={{ label: texts.refresh, disabled: proofs.saving, onClick: proofs.refresh }}
      />
      {data && (
        <Card className="flex flex-col gap-4">
          <Summary data={data} />
          {/* Only workers are given references. */}
          {data.context.context_type === 'worker' && (
            <Button
              variant="filled"
              icon={AddIcon}
              disabled={proofs.saving}
              onClick={() => setAsking(true)}
            >
              Chiedi una referenza
            </Button>
          )}
          {!mayAct && <ReadOnlyNote />}
        </Card>
      )}
      {!writing && !(data && isAsking) && notice}
      {data && (
        <ReferenceTabs
          {...{ data, proofs, mayAct, ownWorkerId, tab }}
          onTabChange={setTab}
          onWrite={setOpened}
        />
      )}
      {data && isAsking && (
        <ReferenceRequestDialog
          authors={data.eligible_authors}
          {...{ proofs, notice }}
          onClose={() => setAsking(false)}
        />
      )}
      {writing && (
        <ReferenceWriteDialog
          reference={writing}
          {...{ proofs, notice }}
          onClose={() => setOpened(null)}
        />
      )}
    </Page>
  );
}

function Summary({ data }: { data: ReferencesData }) {
  // The keys are the labels on screen, in this order. Public references are accepted ones by the
  // data rule, so no row counts both as public and as awaiting approval. The figures cover the
  // loaded lists, as the caption says.
  const counters = {
    Pubbliche: data.received.filter(({ is_public }) => is_public).length,
    'Da approvare': data.received.filter(({ status }) => status === 'submitted').length,
    'Da scrivere': waitingRequests(data).length,
  };
  return (
    <>
      <div>
        <h2 className="truncate text-base font-semibold">{data.context.name}</h2>
        <p className="text-pretty text-muted">
          Una referenza racconta un rapporto professionale. Un collegamento accettato non verifica
          le competenze descritte e non modifica il rating delle recensioni.
        </p>
      </div>
      <div>
        <p className="mb-2 text-xs text-muted">Nell’elenco caricato</p>
        <Counters items={Object.entries(counters)} className="grid-cols-3" />
      </div>
    </>
  );
}
