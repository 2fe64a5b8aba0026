import { useEffect, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { AdminPage } from '#features/admin/area/AdminPage.tsx';
import { AdminRefusal } from '#features/admin/area/AdminRefusal.tsx';
import type { AdminRuntime } from '#features/admin/area/adminRuntime.records.ts';
import { adminScopeKey } from '#features/admin/area/adminScope.records.ts';
import { refusals } from '#features/admin/area/refusals.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  type AccountResetController,
  createAccountResetController,
  type ResetSnapshot,
} from './reset.controller.ts';
import { type AdminAccountResetService, blockedResetTexts, hasEnded } from './reset.records.ts';
import { exactTyping, JobStep, PendingStep, PlanStep } from './ResetSteps.tsx';

export default function AccountResetPage({ runtime }: { runtime: AdminRuntime }) {
  const key = adminScopeKey(runtime);
  const service = runtime.adminAccountResetService;
  if (!key) return <AdminRefusal {...refusals.reset} />;
  if (!service) {
    return <AdminRefusal title="Lo strumento non è disponibile con questa configurazione." />;
  }
  return <AccountResetView key={key} runtime={runtime} service={service} />;
}

function AccountResetView(props: { runtime: AdminRuntime; service: AdminAccountResetService }) {
  const { runtime, service } = props;
  const { acting, foreground } = runtime;
  const [{ phase, data, message }, reset] = useController<ResetSnapshot, AccountResetController>(
    () => createAccountResetController({ acting, service }),
    '',
  );
  useEffect(() => reset.setActive(foreground), [reset, foreground]);
  const [targetId, setTargetId] = useState('');
  const usable = foreground && phase !== 'working';
  const mayPrepare = usable && phase === 'idle';
  const mayClear =
    ['preview', 'blocked', 'pending', 'expired'].includes(phase) ||
    (data?.phase === 'job' && hasEnded(data));
  const step = { reset, phase, usable };
  // Before anything was sent, only the typed id can be wrong.
  const isMistyped = phase === 'idle' && message !== null;
  // With its buttons: the message alone leaves them below the edge of a phone.
  const outcome = useInSight<HTMLDivElement>(message !== null);

  return (
    <AdminPage
      label="Reset account amministrativo"
      title="Azzera un account"
      text="Elimina i dati personali del profilo e riporta l’account alla scelta iniziale. L’indirizzo e la possibilità di accedere restano invariati."
    >
      <Note tone="amber">
        Riservato agli amministratori. I dati eliminati non si possono recuperare. I contenuti e i
        dati di altre persone restano protetti. Aprire questa pagina non avvia alcun reset.
      </Note>
      {!foreground && (
        <Note role="status">
          Le azioni sono in pausa. Riapri l’app con una sessione amministrativa valida.
        </Note>
      )}
      <Card>
        <form
          className="flex flex-col gap-3"
          onSubmit={(event) => {
            event.preventDefault();
            void reset.prepare(targetId.trim());
          }}
        >
          <Field
            {...exactTyping}
            label="ID dell’account"
            hint="Inserisci il codice completo dell’account da azzerare. Non inserire un nome o un indirizzo email."
            error={isMistyped && message}
            disabled={!mayPrepare}
            value={targetId}
            onChange={({ target }) => setTargetId(target.value)}
          />
          <Button
            type="submit"
            variant={data ? 'soft' : 'filled'}
            className="sm:self-start"
            disabled={!mayPrepare || !targetId.trim()}
          >
            Mostra cosa verrà eliminato
          </Button>
        </form>
      </Card>
      {data?.phase === 'blocked' && <ErrorBox>{blockedResetTexts[data.reason]}</ErrorBox>}
      {data?.phase === 'preview' && <PlanStep plan={data} {...step} />}
      {data?.phase === 'pending' && <PendingStep {...step} />}
      {data?.phase === 'job' && <JobStep job={data} {...step} />}
      {phase === 'working' && <Note role="status">Verifica in corso…</Note>}
      <div ref={outcome} className="flex flex-col gap-3">
        {message && !isMistyped && <ErrorBox>{message}</ErrorBox>}
        <div className="flex flex-col gap-2 empty:hidden sm:flex-row">
          {phase === 'uncertain' && (
            <Button data-retry variant="filled" disabled={!usable} onClick={reset.retry}>
              Riprova la stessa richiesta
            </Button>
          )}
          {/* A job has this button already, and before a plan there is nothing to ask about. */}
          {phase === 'uncertain' && data && data.phase !== 'job' && (
            <Button data-retry disabled={!usable} onClick={reset.status}>
              Verifica il risultato
            </Button>
          )}
          {mayClear && (
            <Button disabled={!usable} onClick={() => reset.clear() && setTargetId('')}>
              Nuova verifica
            </Button>
          )}
        </div>
      </div>
    </AdminPage>
  );
}
