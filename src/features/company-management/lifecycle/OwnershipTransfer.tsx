/*
 * Handles both sides of a change of ownership: the form in which an owner proposes a member, and
 * the block that shows a pending request with its possible answers. Neither changes ownership
 * itself; each builds an intent and hands it to the shared run function, whose lock disables their
 * buttons. The form works from an inspection of one company, the block from a single request.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { CompanyIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { teamRoleLabels } from '../team/team.records.ts';
import type {
  LifecycleInspection,
  LifecycleIntent,
  OwnershipRequest,
} from './lifecycle.records.ts';
import type { CompanyLifecycle } from './useCompanyLifecycle.ts';

/**
 * The wider type allows a lookup with any string. A role without a label then gives undefined, and
 * the option falls back to the raw role.
 */
const roleLabels: Record<string, string> = teamRoleLabels;

export function TransferForm(props: {
  inspection: LifecycleInspection;
  lifecycle: CompanyLifecycle;
}) {
  const { company, members } = props.inspection;
  const { run, isLocked } = props.lifecycle;
  const [chosen, setChosen] = useState('');
  // The choice is looked up again among the current members. If the chosen one is gone after a new
  // inspection, the target becomes empty, the select returns to its first option and the button is
  // disabled, so a stale account id is not sent.
  const target = members.find(({ account_id }) => account_id === chosen)?.account_id ?? '';
  // Company id and revision both come from the inspection that also supplied the members, so the
  // offer rests on one consistent reading.
  const offer = () =>
    run({
      action: 'offer_transfer',
      company_id: company.id,
      expected_revision: company.revision,
      target_account_id: target,
    });
  // Without members there is nobody to choose, so a note takes the place of the select and its
  // button.
  return (
    <section
      aria-label="Trasferisci proprietà"
      className="flex flex-col gap-3 border-t border-line pt-3"
    >
      <h5 className="font-semibold">Trasferisci {company.name}</h5>
      <p className="-mt-2 text-muted">
        Il membro scelto deve accettare. Fino ad allora resti proprietario; dopo l’accettazione
        rimani amministratore e puoi cancellare separatamente il tuo account.
      </p>
      {members.length === 0 ? (
        <Note>
          Aggiungi prima un membro dal team aziendale. Nessuno viene nominato proprietario
          automaticamente.
        </Note>
      ) : (
        <>
          <Select
            label="Nuovo proprietario"
            value={target}
            onChange={(event) => setChosen(event.target.value)}
          >
            <option value="">Scegli un membro attivo</option>
            {members.map(({ account_id, name, role }) => (
              <option key={account_id} value={account_id}>
                {[name || 'Membro', roleLabels[role ?? ''] ?? role].filter(Boolean).join(' · ')}
              </option>
            ))}
          </Select>
          <Button variant="filled" disabled={!target || isLocked} onClick={() => void offer()}>
            Proponi trasferimento
          </Button>
        </>
      )}
    </section>
  );
}

/**
 * Pairs each button label with the intent it sends. An approved recovery gives accept and cancel,
 * and one not yet approved gives only cancel. An incoming transfer gives accept and refuse, an
 * outgoing one only withdrawal. Recovery is tested first, so its direction plays no part.
 */
function answersTo({ id: request_id, kind, incoming, state }: OwnershipRequest) {
  const answers: [label: string, LifecycleIntent][] = [];
  if (kind === 'recovery') {
    const confirmation = 'ACCEPT_COMPANY_OWNERSHIP';
    if (state === 'approved') {
      answers.push([
        'Accetta proprietà verificata',
        { action: 'accept_recovery', request_id, confirmation },
      ]);
    }
    // Stands outside the approval test, so a recovery can be cancelled both before and after
    // approval.
    answers.push(['Annulla recupero', { action: 'cancel_recovery', request_id }]);
  } else if (incoming) {
    answers.push(
      ['Accetta proprietà', { action: 'respond_transfer', request_id, accept: true }],
      ['Rifiuta', { action: 'respond_transfer', request_id, accept: false }],
    );
  } else answers.push(['Annulla proposta', { action: 'cancel_transfer', request_id }]);
  return answers;
}

export function RequestBlock(props: { request: OwnershipRequest; lifecycle: CompanyLifecycle }) {
  const { kind, company_name, state, incoming } = props.request;
  const { run, isLocked } = props.lifecycle;
  const matter =
    kind === 'transfer' ? `Trasferimento di ${company_name ?? ''}` : 'Recupero azienda';
  const standing =
    state === 'approved' ? 'Verifica approvata: serve la tua accettazione' : 'In attesa';
  // The label can serve as key because the labels within one set of answers differ from each
  // other.
  const actions = answersTo(props.request).map(([label, intent]) => (
    <Button
      key={label}
      final
      size="sm"
      variant="outline"
      disabled={isLocked}
      onClick={() => void run(intent)}
    >
      {label}
    </Button>
  ));
  // The sentence about responsibility is for the receiver of a transfer only. The sender and a
  // recovering user see just the title and the buttons.
  return (
    <Note tone="sky" icon={CompanyIcon} title={`${matter} · ${standing}`} actions={actions}>
      {kind === 'transfer' &&
        incoming &&
        'Accettando diventi proprietario e responsabile della gestione nell’app.'}
    </Note>
  );
}
