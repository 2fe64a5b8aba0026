/*
 * Lists on request the applications that already have access, each with a button that revokes it.
 * No state is kept here: the buttons call the controller, and the list, the error and the locks
 * are drawn from the snapshot passed in.
 */
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { OAuthConsentController, OAuthConsentSnapshot } from './consent.controller.ts';

interface ConsentGrantsProps {
  consent: OAuthConsentSnapshot;
  controller: OAuthConsentController;
}

/** Applications that were let in earlier, and the way to shut them out. */
export function ConsentGrants({ consent, controller }: ConsentGrantsProps) {
  // Missing grants draw no list at all, while an empty array draws the sentence that there are
  // none.
  const { phase, grants, paused, grantError, revoking } = consent;
  // Listing and revoking also wait while a choice about the new request is being sent or its
  // outcome is unknown.
  const locked = paused || phase === 'sending' || phase === 'uncertain';
  // One revocation under way disables the revoke button of every row, not only its own. An
  // application without a name is shown by its id.
  return (
    <section className="flex flex-col gap-3 border-t border-line pt-4">
      <Button
        variant="outline"
        className="self-start"
        disabled={locked}
        onClick={() => void controller.listGrants()}
      >
        Mostra gli accessi già concessi
      </Button>
      <p className="text-xs text-pretty text-muted">
        La revoca impedisce nuovi accessi con questo collegamento. Un accesso già in corso può
        durare fino alla scadenza prevista dal servizio.
      </p>
      {grants?.map(({ client }) => (
        <div key={client.id} className="flex items-center gap-3">
          <span className="min-w-0 grow truncate font-semibold">{client.name || client.id}</span>
          <Button
            size="sm"
            variant="outline"
            tone="red"
            disabled={locked || revoking !== null}
            onClick={() => void controller.revoke(client.id)}
          >
            Revoca accesso
          </Button>
        </div>
      ))}
      {grants?.length === 0 && <p>Nessun accesso concesso a queste applicazioni.</p>}
      {grantError && (
        <ErrorBox>Non è stato possibile verificare o revocare l’accesso. Riprova.</ErrorBox>
      )}
    </section>
  );
}
