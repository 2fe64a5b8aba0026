/*
 * Offers a visitor the kinds of request that a company takes, and shows the sheet in which one is
 * written and sent. All lasting state lives in the draft passed in: a button calls its open, the
 * sheet appears once requestType is set, and the phase then decides what can be edited, which
 * button is shown and how an error is coloured. The sheet itself remembers only the text that it
 * started with.
 */
import { useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { AgreementIcon, CloseIcon, RetryIcon, SendIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { RetryNote } from '#ui/states/RetryNote.tsx';
import type { PublicCompany } from '../page/projection.records.ts';
import {
  inboundRequestTypeCopy,
  type InboundRequestType,
  maxRequestLength,
} from './request.records.ts';
import type { InboundRequestDraft } from './useInboundRequestDraft.ts';

interface RequestsProps {
  company: PublicCompany;
  draft: InboundRequestDraft;
}

/** The requests that a company takes, and the sheet in which any request is written. */
export function CompanyRequestsDialog({ company, draft }: RequestsProps) {
  // Takes away the sheet along with the buttons, even when a request is open.
  if (!draft.allowed) return null;
  // Both buttons share these props and differ only in the type they open; neither reacts while a
  // request is being sent.
  const opener = (type: InboundRequestType) =>
    ({
      variant: 'outline',
      size: 'sm',
      className: 'grow',
      disabled: draft.submitting,
      onClick: () => draft.open(type),
    }) as const;
  const {
    accepts_spontaneous_applications: takesPeople,
    accepts_collaboration_proposals: takesIdeas,
  } = company;
  // The company's two settings govern the buttons alone. The sheet depends on requestType, so it
  // also appears for a request that was opened elsewhere.
  return (
    <>
      {(takesPeople || takesIdeas) && (
        <fieldset aria-label="Richieste all’azienda" className="flex min-w-0 flex-wrap gap-2">
          {takesPeople && (
            <Button icon={SendIcon} {...opener('spontaneous_application')}>
              Candidatura spontanea
            </Button>
          )}
          {takesIdeas && (
            <Button icon={AgreementIcon} {...opener('collaboration')}>
              Collaborazione
            </Button>
          )}
        </fieldset>
      )}
      {draft.requestType && <RequestSheet draft={draft} type={draft.requestType} />}
    </>
  );
}

function RequestSheet({ draft, type }: { draft: InboundRequestDraft; type: InboundRequestType }) {
  const { phase, submitting, error } = draft;
  const { title, description } = inboundRequestTypeCopy[type];
  // Kept from the first render, as the measure of what has changed since. A message that was
  // already there does not count as unsaved until it is edited.
  const [opening] = useState(draft.message);
  // In the phases "sent" and "error" the guard has nothing to protect, so closing needs no
  // question.
  const isUnsent = phase === 'draft' || phase === 'retry' || phase === 'uncertain';
  const leave = useUnsavedGuard(isUnsent && !submitting && draft.message !== opening);
  // Each way out of the sheet uses this, so none gets past the guard.
  const close = () => leave(draft.close);
  const header = (
    <header className="flex shrink-0 items-start gap-3 py-1.5 pr-1.5 pl-4">
      <div aria-hidden className="min-w-0 grow py-2.5">
        <p className="text-lg font-semibold">{title}</p>
        <p className="mt-1 text-muted">{description}</p>
      </div>
      <IconButton icon={CloseIcon} label="Chiudi richiesta" disabled={submitting} onClick={close} />
    </header>
  );
  // After "error" no next step is offered, and closing is all that remains.
  const footer = (
    <>
      <Button variant="plain" disabled={submitting} onClick={close}>
        {phase === 'sent' ? 'Chiudi' : 'Annulla'}
      </Button>
      {phase !== 'sent' && phase !== 'error' && <NextStep draft={draft} />}
    </>
  );
  // The text can be edited only in the phase "draft". In "retry" and "uncertain" it stays locked,
  // so that a repeated attempt or a check concerns the same message. Those two phases colour the
  // error amber, as the request can still go on.
  return (
    <Sheet editor handle={false} onClose={close} {...{ title, description, header, footer }}>
      {phase === 'sent' ? (
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
        <RetryNote role="status" tone="green">
          Richiesta inviata all’azienda.
        </RetryNote>
      ) : (
        <TextArea
          label="Messaggio della richiesta"
          placeholder="Scrivi il tuo messaggio…"
          rows={6}
          counter
          maxLength={maxRequestLength}
          countOf={characterCount}
          value={draft.message}
          disabled={submitting || phase !== 'draft'}
          onChange={({ target }) => draft.setMessage(target.value)}
        />
      )}
      {error && (
        <RetryNote
          role="alert"
          tone={phase === 'uncertain' || phase === 'retry' ? 'amber' : 'red'}
          className="mt-3"
        >
          {error}
        </RetryNote>
      )}
    </Sheet>
  );
}

/** One button for all three steps, so that it keeps the focus from one to the next. */
function NextStep({ draft }: { draft: InboundRequestDraft }) {
  const { phase, requestType, submitting, message } = draft;
  const isUncertain = phase === 'uncertain';
  const sendIcon = requestType === 'collaboration' ? AgreementIcon : SendIcon;
  // When the outcome is uncertain the button verifies and does not submit, since a second
  // submission could send the request twice. A message of blanks keeps it disabled, and so does
  // one over the limit, measured with the same characterCount as the field's counter. An undefined
  // data-retry leaves the attribute out.
  return (
    <Button
      data-retry={isUncertain || phase === 'retry' || undefined}
      variant="filled"
      icon={isUncertain ? RetryIcon : sendIcon}
      busy={submitting}
      disabled={!message.trim() || isTooLong(message, maxRequestLength, characterCount)}
      onClick={() => void (isUncertain ? draft.verify() : draft.submit())}
    >
      {isUncertain ? 'Verifica invio' : phase === 'retry' ? 'Riprova invio' : 'Invia richiesta'}
    </Button>
  );
}
