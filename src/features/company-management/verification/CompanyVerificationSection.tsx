/*
 * Shows where a company's verification stands and lets its managers send, correct or cancel a
 * request. The hook supplies the data and the writes, SectionFrame wraps the loaded view, and the
 * view switches between the status panel and the legal data form. Both writes go through
 * section.mutate, from the form by way of submit and from the panel by its cancel button. Which
 * actions and texts appear is derived from the projection by the record helpers, so a change of
 * status shows up without any state kept here.
 */
import { Button } from '#ui/commands/Button.tsx';
import { useOpenForm } from '#ui/forms/useKeptForm.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { type SavingReport, SectionFrame } from '../section/SectionFrame.tsx';
import { CompanyLegalDataForm } from './CompanyLegalDataForm.tsx';
import { type CompanyLegalData, companyLegalDraft } from './legalData.records.ts';
import {
  type CompanyVerification,
  useCompanyVerification,
  type VerificationOptions,
} from './useCompanyVerification.ts';
import { type VerificationProjection, verificationRequestActions } from './verification.records.ts';
import {
  openStateOf,
  badgeOutlook,
  verificationBadge,
  verificationLabels,
  verificationStatusText,
  verificationUpdatePanel,
} from './verificationTexts.records.ts';

const texts = {
  loading: 'Caricamento verifica…',
  refresh: 'Aggiorna verifica',
  unavailable: 'Verifica non disponibile.',
  conflict: 'Lo stato della richiesta è cambiato. Aggiorna per consultare l’esito della revisione.',
  uncertain: 'Operazione non confermata. Aggiorna lo stato prima di ripetere l’invio.',
};

/**
 * The names must be keys of the legal draft, since the panel reads legal[name] for each pair.
 * Declared as const they stay literal, which lets the compiler check this.
 */
const summary = [
  ['Ragione sociale', 'legal_name'],
  ['P.IVA', 'vat_number'],
  ['PEC', 'pec'],
  ['Città', 'legal_city'],
] as const;

interface ViewProps {
  section: CompanyVerification;
  data: VerificationProjection;
}

export function CompanyVerificationSection({
  onSavingChange,
  ...options
}: VerificationOptions & SavingReport) {
  const section = useCompanyVerification(options);
  // Without data this stays empty, and the toolbar with it.
  const badge = section.data && verificationBadge(section.data);
  return (
    <SectionFrame
      section={section}
      texts={texts}
      onSavingChange={onSavingChange}
      toolbar={badge && <StatusPill tone={badge.tone}>{badge.label}</StatusPill>}
    >
      {(data) => <CompanyVerificationView section={section} data={data} />}
    </SectionFrame>
  );
}

function CompanyVerificationView({ section, data }: ViewProps) {
  const form = useOpenForm(`${section.formKey} verification`);
  async function submit(verification: CompanyLegalData): Promise<void> {
    // The form closes only on a truthy result. Otherwise it stays open, so the user can correct
    // what was written and send it again.
    if (await section.mutate({ action: 'submit', verification })) form.close();
  }
  // Being open is not enough for the form: when fresh data shows the request in review, canSubmit
  // turns false and the status panel takes the form's place. The form starts from the latest
  // request, so a correction begins with the data already sent.
  return (
    <>
      <p className="text-muted">
        {"Conferma identità e dati fiscali/legali dell'azienda. La revisione finale resta umana."}
      </p>
      {form.isOpen && verificationRequestActions(data).canSubmit ? (
        <>
          <SectionHeading level={3} text="Questi dati restano separati dai contenuti pubblici.">
            Dati verifica
          </SectionHeading>
          <CompanyLegalDataForm
            formKey={form.key}
            initialData={data.latest}
            submitLabel={verificationLabels(data).submit}
            submitting={section.saving}
            locked={section.isLocked}
            onSubmit={(values) => void submit(values)}
            onCancel={() => form.leave(section.dismissError)}
          />
        </>
      ) : (
        <StatusPanel section={section} data={data} onOpenForm={form.open} />
      )}
    </>
  );
}

function StatusPanel({ section, data, onOpenForm }: ViewProps & { onOpenForm(): void }) {
  const { latest, can_manage, company_verified: isVerified } = data;
  // For a manager canSubmit is false just while the latest request is in review, so the note
  // further down that asks to wait can test it without looking at the status.
  const { canSubmit, canCancel } = verificationRequestActions(data);
  // The summary of the data needs an open state and a company that is not verified yet. A verified
  // company with an open update gets the update note instead.
  const open = openStateOf(data);
  const update = verificationUpdatePanel(data);
  const isSentBack = latest?.status === 'needs_changes' || latest?.status === 'rejected';
  // Requests come in two shapes, and the one for users who cannot manage has no rejection_reason,
  // hence the check with "in". An empty reason is falsy as well, so the note appears only when it
  // has text.
  const reason = isSentBack && 'rejection_reason' in latest && latest.rejection_reason;
  // Gives empty strings when there is no request or it lacks the legal data, so the summary can
  // read its fields directly and put "Da completare" for a blank one. The country would default to
  // IT, but the summary does not list it.
  const legal = companyLegalDraft(latest);
  return (
    <section
      aria-label="Stato verifica"
      className="flex flex-col gap-3 rounded-lg border border-line bg-surface p-4"
    >
      <SectionHeading level={3} text={verificationStatusText(data)}>
        Stato verifica
      </SectionHeading>
      {update && (
        <Note tone={update.tone} title={update.title}>
          {update.text}
        </Note>
      )}
      {can_manage && open && !isVerified && (
        <dl className="grid gap-2 sm:grid-cols-2">
          {summary.map(([label, name]) => (
            <div key={name} className="rounded-md bg-sunken px-3 py-2">
              <dt className="text-xs text-muted">{label}</dt>
              <dd className="font-semibold wrap-anywhere">{legal[name] || 'Da completare'}</dd>
            </div>
          ))}
        </dl>
      )}
      {reason && (
        <Note tone="amber" title="Nota dal revisore:" className="wrap-anywhere whitespace-pre-line">
          {reason}
        </Note>
      )}
      {can_manage && !canSubmit && (
        <Note>
          {isVerified
            ? "Aggiornamento in revisione. Attendi l'esito."
            : "Richiesta in revisione. Attendi l'esito."}
        </Note>
      )}
      <div className="flex flex-col gap-2 empty:hidden sm:flex-row">
        {canSubmit && (
          <Button variant="filled" disabled={section.saving} onClick={onOpenForm}>
            {verificationLabels(data).open}
          </Button>
        )}
        {canCancel && latest && (
          <Button
            tone="red"
            variant="outline"
            busy={section.saving}
            disabled={section.phase !== 'ready'}
            onClick={() => void section.mutate({ action: 'cancel', requestId: latest.id })}
          >
            Annulla richiesta
          </Button>
        )}
      </div>
      {can_manage && isVerified && !open && (
        <p className="text-xs text-muted">{badgeOutlook(data)}</p>
      )}
      {!can_manage && (
        <Note>
          Puoi consultare lo stato, ma i dati fiscali e legali possono essere modificati solo da
          proprietario o amministratore.
        </Note>
      )}
    </section>
  );
}
