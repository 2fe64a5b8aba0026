/*
 * Edits the company's reality card and sends it as a draft or for publication. The saved card
 * becomes form values, what is typed is kept over them under `formKey`, and each render turns the
 * result into the statement to send. Publishing also needs an attestation, which falls as soon as
 * the card's version or the changes differ. Drafts and publications go through `save`, which
 * closes the form on success; pausing and unpublishing call `onCommand` directly and leave it
 * open.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import type { CompanyRealityCard } from '#features/company-profile/reality/realityCard.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { ChangedElsewhere } from '#ui/forms/KeptForm.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import { BackIcon, DraftIcon, PauseIcon, PublicIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { missingToPublish, type RealityCardCommand } from './reality.records.ts';
import { RealityFields } from './RealityFields.tsx';
import { hasRefusedField, toRealityForm, toRealityStatement } from './realityForm.records.ts';

const badges = {
  published: ['Pubblicata', 'green'],
  paused: ['In pausa', 'amber'],
  draft: ['Bozza', 'grey'],
} as const;

const hiding = {
  title: 'Togliere la scheda ai visitatori?',
  text: 'È pubblicata. Salvata come bozza non è più visibile, finché non la pubblichi di nuovo.',
  confirm: 'Salva bozza',
};

interface FormProps {
  formKey: string;
  card: CompanyRealityCard;
  canEdit: boolean;
  /**
   * Stricter than `locked`: it also disables the fields and the ways out of the form.
   */
  busy: boolean;
  /** Nothing can be sent, but the person can go on typing. */
  locked: boolean;
  ccnlContent?: ReactNode;
  /** The company applies a collective agreement. */
  hasAgreement: boolean;
  /**
   * Must resolve to true only when the command went through: true closes the form, and false after
   * a publish marks what is missing.
   */
  onCommand(command: RealityCardCommand): Promise<boolean>;
  onClose(): void;
}

/** No `<form>`: the agreements inside it have one of their own. */
export function RealityCardEditorForm(props: FormProps) {
  const { formKey, card, canEdit, busy, locked, ccnlContent, hasAgreement } = props;
  const { onCommand, onClose } = props;
  // Worked out again only when the card itself changes, so that typing does not hand the kept form
  // a new saved state at each render.
  const saved = useMemo(() => toRealityForm(card), [card]);
  const editor = useOpenForm(formKey);
  // Whoever can no longer edit reads the card itself, not what they had typed.
  const form = useKeptForm(canEdit ? formKey : `${formKey} read`, saved);
  const statement = toRealityStatement(form.values);

  // The attestation covers exactly what was on screen when it was given.
  const onScreen = JSON.stringify([card.record_version, form.changes]);
  // Holds the snapshot that was confirmed rather than a yes or no, so that it can be compared with
  // what is on screen now.
  const [attested, setAttested] = useState<string | null>(null);
  // Cleared during render, before an outdated tick can be shown. Typing a letter and deleting it
  // again does not bring the tick back, since the snapshot is gone by then.
  if (attested !== null && attested !== onScreen) setAttested(null);

  /** How often the card was not published: what it lacks is marked, and the first of it shown. */
  const [refusals, setRefusals] = useState(0);
  // Nothing is marked before the first failed publish. After it the gaps are computed from the
  // current values, so a mark goes away as its part is completed.
  const missing = refusals > 0 ? missingToPublish(form.values, hasAgreement) : {};
  const fields = useRef<HTMLDivElement>(null);
  // Runs after the render that marks the gaps, so they can be found in the page. It depends on the
  // count and not on `missing`: a second failed attempt moves to the first gap again, while typing
  // does not move the page.
  useEffect(() => {
    const first = refusals > 0 && fields.current?.querySelector<HTMLElement>('[data-missing]');
    if (!first) return;
    first.scrollIntoView?.({ block: 'center' });
    // Focus would otherwise scroll by itself and undo the centring just done.
    first.querySelector<HTMLElement>('input, button')?.focus({ preventScroll: true });
  }, [refusals]);

  async function save(command: RealityCardCommand): Promise<void> {
    // A draft that fails changes nothing here, and what was typed stays in the open form.
    if (await onCommand(command)) editor.close();
    else if (command.action === 'publish') setRefusals(refusals + 1);
  }
  const isRefused = hasRefusedField(form.values);
  // Holds back both drafts and publication. Pausing and unpublishing look at `locked` alone,
  // because they send none of the form's values.
  const cannotSave = locked || form.changedElsewhere || isRefused;
  const status = card.publication_status;
  // The card can be read again while the question stands.
  const { saveDraft } = useStable({
    // The checks run here, after the answer, and not only at the click: the form may have become
    // locked or changed elsewhere in the meantime, and the statement must be the latest one.
    saveDraft: () => cannotSave || save({ action: 'update', card: statement }),
  });
  // Only a published card raises the question, since saving it as a draft takes it from visitors.
  // Declining ends here and sends nothing.
  const askAndSaveDraft = async () =>
    (status !== 'published' || (await confirm(hiding))) && saveDraft();
  const [badge, tone] = badges[status];
  // Leaving goes through the open form's own `leave`, which is given `onClose`, whereas a
  // successful save calls `close`.
  const leave = () => editor.leave(onClose);
  // The ref spans the whole form because the search for `[data-missing]` starts from it. Of the
  // two red messages, refused fields come first, as they block drafts too, while missing parts
  // matter only for publishing.
  return (
    <div ref={fields} className="flex flex-col gap-5">
      <header className="flex items-center gap-2">
        <IconButton
          icon={BackIcon}
          label="Torna al profilo"
          className="-ml-2"
          disabled={busy}
          onClick={leave}
        />
        <div className="min-w-0 grow">
          <p className="text-xs text-muted">Company Ririzud Izad</p>
          <h3 className="text-base font-semibold">Condizioni reali e trasparenza</h3>
        </div>
        <StatusPill tone={tone}>{badge}</StatusPill>
      </header>
      <Note title="Informazioni chiare, senza voti">
        Spiega come si lavora davvero e cosa può aspettarsi chi si candida.
      </Note>
      {!canEdit && <Note>Solo il proprietario o un amministratore può modificare la scheda.</Note>}
      <RealityFields {...{ form, ccnlContent, missing }} disabled={busy || !canEdit} />
      {form.changedElsewhere && !busy && <ChangedElsewhere {...form} />}
      {canEdit && (
        <div className="grid gap-2 sm:grid-cols-2">
          <Check
            label={<span className="font-semibold">Conferma prima di pubblicare</span>}
            hint="Confermo che le informazioni sono vere e aggiornate."
            checked={attested !== null}
            disabled={busy}
            onCheckedChange={(isOn) => setAttested(isOn ? onScreen : null)}
            className="mb-1 rounded-md bg-sunken px-3 sm:col-span-2"
          />
          {(isRefused || Object.keys(missing).length > 0) && (
            <p className="text-center text-xs text-danger sm:col-span-2">
              {isRefused
                ? 'Per salvare correggi i campi segnati in rosso.'
                : 'Per pubblicare completa le parti segnate in rosso.'}
            </p>
          )}
          <Button
            variant="outline"
            icon={DraftIcon}
            disabled={cannotSave}
            onClick={() => void askAndSaveDraft()}
          >
            Salva bozza
          </Button>
          <Button
            variant="filled"
            icon={PublicIcon}
            disabled={cannotSave || attested === null}
            onClick={() =>
              void save({ action: 'publish', card: statement, attestation_confirmed: true })
            }
          >
            Pubblica
          </Button>
          {status !== 'draft' && (
            <Button
              icon={status === 'published' ? PauseIcon : DraftIcon}
              disabled={locked}
              onClick={() =>
                void onCommand({ action: status === 'published' ? 'pause' : 'unpublish' })
              }
              className="sm:col-span-2"
            >
              {status === 'published' ? 'Sospendi pubblicazione' : 'Riporta in bozza'}
            </Button>
          )}
        </div>
      )}
      <Button variant="plain" title="Torna al profilo" disabled={busy} onClick={leave}>
        Apri profilo aziendale
      </Button>
    </div>
  );
}
