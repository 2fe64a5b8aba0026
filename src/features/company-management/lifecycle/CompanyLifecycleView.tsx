/*
 * Shows the user's companies with the steps open to each: manage, pause, resume or close. It also
 * places the transfer, recovery and admin review blocks. All of them share one lifecycle object,
 * created once in the view, so they share its lock, its message and its pending outcome. Closing a
 * company is the one step with a dialog and a typed word; the view remembers only the id and looks
 * the company up in the current list on each render.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { companyLifecycleLabels, type ListedCompany } from './lifecycle.records.ts';
import { RequestBlock, TransferForm } from './OwnershipTransfer.tsx';
import { RecoveryForm, RecoveryReview } from './Recovery.tsx';
import {
  type CompanyLifecycle,
  type LifecycleRuntime,
  useCompanyLifecycle,
} from './useCompanyLifecycle.ts';

export default function CompanyLifecycleView(runtime: LifecycleRuntime) {
  const lifecycle = useCompanyLifecycle(runtime);
  const { list, inspection, message } = lifecycle;
  const [closingId, setClosingId] = useState<string | null>(null);
  // The dialog works from the listed row, not from a copy, so a refresh brings it the new
  // revision. A company that has left the list or is already closed gives undefined.
  const closing = list?.companies.find(({ id, state }) => id === closingId && state !== 'closed');
  // Setting state while rendering is allowed here because the condition becomes false at once.
  // Without the reset, the dialog would open by itself if the company turned up again as open.
  if (closingId && !closing) setClosingId(null);
  // The outcome moves into the dialog while that is open, so it is not shown twice. The transfer
  // form appears only under the company last inspected, and only if the inspection found it
  // active; a paused one gets a hint to resume first.
  return (
    <Card as="section" flush aria-label="Gestione delle mie aziende">
      <div className="flex flex-col gap-3 p-4">
        <SectionHeading
          level={3}
          action={
            <IconButton
              icon={RetryIcon}
              label="Aggiorna aziende"
              busy={lifecycle.isReading}
              disabled={lifecycle.isLocked}
              onClick={() => void lifecycle.refresh()}
            />
          }
        >
          Le mie aziende
        </SectionHeading>
        <p className="-mt-2 text-pretty text-muted">
          Trasferisci la proprietà, metti in pausa o chiudi un’azienda. Gli account personali degli
          altri membri restano attivi.
        </p>
        {!closing && <Outcome lifecycle={lifecycle} />}
        {!list && !message && <output className="text-muted">Verifica aziende…</output>}
        {list?.requests.map((request) => (
          <RequestBlock key={request.id} request={request} lifecycle={lifecycle} />
        ))}
        {list?.companies.map((company) => (
          <div key={company.id} className="flex flex-col gap-3 rounded-md border border-line p-3">
            <CompanyBlock {...{ company, lifecycle }} onClose={() => setClosingId(company.id)} />
            {inspection?.company.id === company.id &&
              (inspection.company.state === 'active' ? (
                <TransferForm inspection={inspection} lifecycle={lifecycle} />
              ) : (
                <p className="text-muted">Riattiva l’azienda per trasferirne la proprietà.</p>
              ))}
          </div>
        ))}
      </div>
      <RecoveryForm lifecycle={lifecycle} accountId={runtime.accountId} />
      {runtime.isAdmin && <RecoveryReview lifecycle={lifecycle} />}
      {closing && (
        <CloseDialog company={closing} lifecycle={lifecycle} onClose={() => setClosingId(null)} />
      )}
    </Card>
  );
}

function Outcome({ lifecycle }: { lifecycle: CompanyLifecycle }) {
  // An unknown outcome takes precedence over a plain error. It offers reconciling instead, since
  // the operation may have gone through, and has its own text for when no message is set.
  const { message, isUnknown, reconcile } = lifecycle;
  if (!isUnknown) return message && <ErrorBox>{message}</ErrorBox>;
  return (
    <CommandNotice retryLabel="Riconcilia operazione" onRetry={reconcile}>
      {message ?? 'Un’operazione attende ancora la conferma.'}
    </CommandNotice>
  );
}

/**
 * The two components that share these props use onClose differently: in the company block it opens
 * the closing dialog, in the dialog it dismisses it.
 */
interface CompanyProps {
  company: ListedCompany;
  lifecycle: CompanyLifecycle;
  onClose(): void;
}

function CompanyBlock({ company, lifecycle, onClose }: CompanyProps) {
  // The revision is sent along with pause and resume, so the command names the state of the
  // company that the user was looking at.
  const { id: company_id, revision: expected_revision, state } = company;
  const { run, isLocked: disabled } = lifecycle;
  // A closed company would also come out as "pause", but the buttons that use this value are not
  // drawn for it.
  const action = state === 'paused' ? 'resume' : 'pause';
  // Only an owner sees the buttons. Other roles get the name and the state, and a closed company
  // shows its explanation whatever the role.
  return (
    <>
      <h4 className="font-semibold wrap-anywhere">
        {company.name}
        <span className="font-normal text-muted"> · {companyLifecycleLabels[state]}</span>
      </h4>
      {state === 'closed' && (
        <p className="text-muted">
          Azienda chiusa. La riapertura richiede una nuova verifica della proprietà.
        </p>
      )}
      {state !== 'closed' && company.role === 'owner' && (
        <div className="flex flex-wrap gap-2">
          <Button
            size="sm"
            disabled={disabled}
            onClick={() => void run({ action: 'inspect', company_id })}
          >
            Gestisci azienda
          </Button>
          <Button
            size="sm"
            disabled={disabled}
            onClick={() => void run({ action, company_id, expected_revision })}
          >
            {state === 'paused' ? 'Riattiva' : 'Metti in pausa'}
          </Button>
          <Button size="sm" tone="red" disabled={disabled} onClick={onClose}>
            Chiudi l’azienda
          </Button>
        </div>
      )}
    </>
  );
}

/**
 * The typed word lives in this component, so it is gone when the dialog is dismissed and must be
 * entered again next time.
 */
function CloseDialog({ company, lifecycle, onClose }: CompanyProps) {
  const { running, isLocked } = lifecycle;
  const [typed, setTyped] = useState('');
  async function close(): Promise<void> {
    const asSeen = { company_id: company.id, expected_revision: company.revision };
    // The dialog closes only after a truthy result. Otherwise it stays open with the typed word
    // intact, and the footer shows the outcome. The confirmation constant is fixed; the word the
    // user types is checked only by the button below.
    if (await lifecycle.run({ action: 'close', ...asSeen, confirmation: 'CLOSE_COMPANY' }))
      onClose();
  }
  // Dismissing is ignored while the command runs, so its outcome is not hidden. The word must
  // match exactly: "chiudi" or "CHIUDI " with a space keeps the button disabled. A lock disables
  // the button too, except while running is true, when it shows as busy instead.
  return (
    <Dialog
      title="Conferma chiusura azienda"
      onClose={() => running || onClose()}
      header={<h3 className="p-4 text-lg font-semibold wrap-anywhere">Chiudi {company.name}</h3>}
      footer={
        <div className="flex w-full flex-col gap-2">
          <Outcome lifecycle={lifecycle} />
          <Button
            variant="filled"
            tone="red"
            busy={running}
            disabled={typed !== 'CHIUDI' || (isLocked && !running)}
            onClick={() => void close()}
          >
            Conferma chiusura dell’azienda
          </Button>
          <Button disabled={running} onClick={onClose}>
            Annulla
          </Button>
        </div>
      }
    >
      <div className="flex flex-col gap-3">
        <p>
          Tutti i membri perderanno l’accesso operativo a questa azienda. Annunci e automatismi
          verranno fermati. I loro account personali non verranno eliminati.
        </p>
        <p>
          Si fermano anche le prove pratiche già accettate: chi le sta svolgendo lo saprà, e non
          potrà consegnarle.
        </p>
        <p className="text-muted">
          I dati condivisi richiedono una gestione separata; questa operazione non li cancella. La
          scheda minima resta visibile solo se già pubblica. La riapertura richiederà una verifica.
        </p>
        <Field
          label="Scrivi CHIUDI"
          autoComplete="off"
          autoCapitalize="characters"
          spellCheck={false}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
      </div>
    </Dialog>
  );
}
