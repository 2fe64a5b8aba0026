/*
 * Covers recovery of a closed company from two sides: the form in which a user asks for it with
 * references, and the admin's review of waiting requests. Both send their commands through the
 * shared lifecycle and obey its lock. They treat text differently: the request is kept under a key
 * for the account, while the review reference is plain component state and is lost on unmount.
 */
import { useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { ownAffairsText } from '#features/admin/area/refusals.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { referenceLength } from './lifecycle.records.ts';
import type { CompanyLifecycle } from './useCompanyLifecycle.ts';

export function RecoveryForm(props: { lifecycle: CompanyLifecycle; accountId: string }) {
  const { run, isLocked } = props.lifecycle;
  // Kept, since the references are often looked up in another application.
  const key = `company-recovery ${props.accountId}`;
  // The account id in the key keeps the drafts of two accounts on one device apart.
  const form = useKeptForm(key, { company: '', evidence: '' });
  const company_id = form.values.company.trim();
  const evidence_reference = form.values.evidence.trim();
  // Both values are trimmed first, so spaces alone do not count as a company or towards the
  // minimum length. The result may be an empty string instead of false, which is why it is used
  // only in negated form.
  const canSend = !isLocked && company_id && evidence_reference.length >= referenceLength.min;
  async function send(): Promise<void> {
    // The kept draft is dropped only once the request went through. After a failure the text
    // stays, so the user can correct it or try again.
    const isDone = await run({ action: 'request_recovery', company_id, evidence_reference });
    if (isDone) keptForms.close(key);
  }
  return (
    <Disclosure title="Recupera un’azienda chiusa" className="border-t border-line">
      <KeptForm form={form} locked={!canSend} onSubmit={() => void send()}>
        <p className="text-muted">
          Serve una verifica dei tuoi poteri attuali sull’azienda. Nome ed email non assegnano la
          proprietà. Dopo il recupero l’azienda resta in pausa; vecchi membri, consensi e invii
          automatici non vengono ripristinati.
        </p>
        <Field
          label="Identificativo o alias azienda"
          maxLength={120}
          autoCapitalize="none"
          {...form.field('company')}
        />
        <TextArea
          label="Riferimenti per verificare la proprietà"
          hint="Descrivi il tuo ruolo e indica riferimenti verificabili. Non inserire password o chiavi."
          minLength={referenceLength.min}
          maxLength={referenceLength.max}
          {...form.field('evidence')}
        />
        <Button type="submit" disabled={!canSend}>
          Richiedi verifica
        </Button>
      </KeptForm>
    </Disclosure>
  );
}

export function RecoveryReview({ lifecycle }: { lifecycle: CompanyLifecycle }) {
  const { run, isLocked, queue } = lifecycle;
  // One reference serves the whole queue: there is a single text field, and whichever decision is
  // pressed sends its current content.
  const [reference, setReference] = useState('');
  const review_reference = reference.trim();
  // Builds the props that an approve or reject button spreads, so both follow the same conditions;
  // a rejection needs a reference too. The minimum is measured on the trimmed text, the maximum on
  // the text as typed, so surrounding spaces do not help to reach the one but do count towards the
  // other.
  const decides = (request_id: string, decision: 'approve' | 'reject') => ({
    final: true,
    disabled:
      isLocked ||
      review_reference.length < referenceLength.min ||
      isTooLong(reference, referenceLength.max),
    // The field is cleared only on success; after a failure the reference remains for another try.
    onClick: () =>
      void run({ action: 'review_recovery', request_id, decision, review_reference }).then(
        // The next request needs a check of its own.
        (isDone) => isDone && setReference(''),
      ),
  });
  // The queue is fetched on request, not on opening. Until it has been loaded neither the empty
  // message nor a card appears, so "no requests" is shown only for a queue that was loaded and has
  // length 0. A card's heading leaves out whichever of name and key is missing.
  return (
    <Disclosure title="Revisione recuperi · amministrazione" className="border-t border-line">
      <div className="flex flex-col gap-3">
        <Button disabled={isLocked} onClick={() => void run({ action: 'recovery_queue' })}>
          Carica richieste
        </Button>
        <p className="text-muted">
          Approva solo dopo aver verificato indipendentemente i poteri del richiedente.
          L’approvazione non ripristina gli accessi precedenti.
        </p>
        <TextArea
          label="Riferimento della verifica effettuata"
          minLength={referenceLength.min}
          maxLength={referenceLength.max}
          value={reference}
          onChange={({ target }) => setReference(target.value)}
        />
        {queue?.length === 0 && (
          <output className="text-muted">Nessuna richiesta in attesa. {ownAffairsText}</output>
        )}
        {queue?.map(({ id, company_name, requested_company_key, evidence_reference }) => (
          <div key={id} className="flex flex-col gap-2 rounded-md border border-line p-3">
            <h4 className="font-semibold wrap-anywhere">
              {[company_name, requested_company_key].filter(Boolean).join(' · ')}
            </h4>
            <p className="wrap-anywhere whitespace-pre-line">{evidence_reference}</p>
            <Button size="sm" {...decides(id, 'approve')}>
              Verifica dei poteri completata: approva
            </Button>
            <Button size="sm" tone="red" {...decides(id, 'reject')}>
              Non approvare
            </Button>
          </div>
        ))}
      </div>
    </Disclosure>
  );
}
