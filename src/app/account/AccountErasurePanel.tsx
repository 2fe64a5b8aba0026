/*
 * Leads a person from the explanation of an erasure to its confirmation. The state lives in the
 * session service and is read here as a snapshot. While it has no preview, a button asks the
 * service to prepare one; a preview with a plan and no block opens the typed confirmation, which
 * sends that plan's id back. Any other preview shows the obstacle, with a button that prepares
 * again.
 */
import { counted } from '#core/display/format.ts';
import { useState } from 'react';
import type { AccountErasureSession } from '#backend/erasure/erasureSession.ts';
import type { ErasurePreview } from '#backend/erasure/erasure.records.ts';
import { useStoreSnapshot } from '#core/hooks/useStoreSnapshot.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { AccountErasureFailureNotice } from './AccountErasureFailureNotice.tsx';

interface PanelProps {
  service: AccountErasureSession;
  accountId: string;
  /**
   * Reaches the failure notice, which calls it only after a 401.
   */
  onLogin(): unknown;
}

/** Made anew for each account, so that no typed confirmation is carried over to another. */
export function AccountErasurePanel(props: PanelProps) {
  return <AccountErasureSection key={props.accountId} {...props} />;
}

/** Explains what an erasure removes, checks what stands in its way, and asks for a typed word. */
function AccountErasureSection({ service, accountId, onLogin }: PanelProps) {
  // Until initialized is true, the button that starts the check stays disabled.
  const { initialized, busy, preview, error } = useStoreSnapshot(service, accountId);
  // Failures are told from the snapshot.
  const run = (operate: () => Promise<void>) => void (tellOffline() || operate().catch(() => {}));
  // Goes through run, as confirm does: when tellOffline returns true the service is not called at
  // all. A rejection is dropped there because the same failure is expected in the snapshot's
  // error, which the notice draws.
  const prepare = () => run(() => service.prepare(accountId));
  // The id is taken from the preview on screen, so the plan that gets confirmed is the one the
  // person was shown.
  const confirm = (planId: string) => run(() => service.confirm(accountId, planId));

  // What follows the text depends on preview. None: the check button, or after a 401 just the
  // notice with its sign-in button. A plan_id with blocked false: the confirmation. A plan_id with
  // blocked true, or no plan_id: the obstacle. The notice comes last in each case, so a failed
  // confirmation is told below the form.
  return (
    <SectionCard aria-label="Elimina account" title="Elimina definitivamente il tuo account">
      <p className="text-pretty">
        Rimuove l’accesso, i dati personali del tuo profilo Lavoratore e i suoi file dal server. Non
        elimina gli account degli altri membri.
      </p>
      <p className="text-pretty">
        I contenuti condivisi dell’Azienda e quelli scritti da altre persone vengono protetti. Può
        restare un riferimento tecnico privato alle conversazioni e alle attività condivise, senza
        il tuo nome, i tuoi contatti o i tuoi file personali.
      </p>
      <p className="text-pretty">
        Se possiedi un’Azienda, prima devi trasferirla a un membro attivo che accetti, oppure
        chiuderla esplicitamente. Un eventuale recupero dell’Azienda non ripristina i tuoi dati
        personali cancellati.
      </p>
      <p className="text-xs text-pretty text-muted">
        Le copie temporanee di consegna possono aggiornarsi entro circa un minuto. La procedura non
        elimina le copie già scaricate dai destinatari.
      </p>
      {/* Whose sign-in is too old would be refused again. The reason stands where they pressed. */}
      {!preview && error?.status !== 401 && (
        <Button
          data-retry
          variant="outline"
          tone="red"
          disabled={!initialized}
          busy={busy}
          className="self-start"
          onClick={prepare}
        >
          Verifica prima di eliminare
        </Button>
      )}
      {preview &&
        (preview.plan_id && !preview.blocked ? (
          <Confirmation
            workers={preview.workers ?? 0}
            busy={busy}
            onConfirm={() => confirm(preview.plan_id!)}
          />
        ) : (
          <Obstacle preview={preview} busy={busy} onRepeat={prepare} />
        ))}
      <AccountErasureFailureNotice failure={error} onLogin={onLogin} />
    </SectionCard>
  );
}

/**
 * Every reason but the one about companies, a missing one included, leads to the advice to contact
 * support.
 */
function Obstacle({
  preview: { reason, companies },
  busy,
  onRepeat,
}: {
  preview: ErasurePreview;
  busy: boolean;
  onRepeat(): void;
}) {
  // The company names follow under either sentence. Their position serves as key, so two companies
  // with the same name do not collide.
  return (
    <Note
      role="alert"
      tone="amber"
      actions={
        <Button data-retry size="sm" variant="outline" busy={busy} onClick={onRepeat}>
          Ripeti verifica
        </Button>
      }
    >
      {reason === 'transfer_or_close_company_first'
        ? 'Prima trasferisci o chiudi le Aziende di cui sei proprietario.'
        : 'La proprietà di alcuni dati richiede una verifica. Contatta l’assistenza prima di eliminare l’account.'}
      {companies?.map(({ name }, index) => (
        <p key={index} className="font-semibold">
          {name}
        </p>
      ))}
    </Note>
  );
}

/**
 * Keeps the typed word in its own state. When the preview goes away or turns into an obstacle,
 * this is unmounted and the word has to be typed again.
 */
function Confirmation({
  workers,
  busy,
  onConfirm,
}: {
  /**
   * A preview that gives no number arrives here as 0.
   */
  workers: number;
  busy: boolean;
  onConfirm(): void;
}) {
  // Compared exactly: “elimina”, or the right word with a space after it, leaves the button
  // disabled. The capitalisation asked for on the field is only a hint to on-screen keyboards and
  // does not change what is typed elsewhere.
  const [word, setWord] = useState('');
  return (
    <>
      <p className="text-pretty">
        La verifica comprende {counted(workers, 'profilo', 'profili')} Lavoratore di tua proprietà.
        Dopo l’avvio della rimozione dei dati e dei file non sarà possibile annullarla.
      </p>
      <Field
        label="Scrivi ELIMINA per confermare"
        aria-label="Scrivi ELIMINA"
        value={word}
        autoComplete="off"
        autoCapitalize="characters"
        spellCheck={false}
        onChange={(event) => setWord(event.target.value)}
      />
      <Button
        variant="filled"
        tone="red"
        busy={busy}
        disabled={word !== 'ELIMINA'}
        onClick={onConfirm}
      >
        Elimina definitivamente account e file personali
      </Button>
    </>
  );
}
