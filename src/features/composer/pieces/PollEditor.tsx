/*
 * Edits a poll whose question and options are held by the parent. Changes go out through the
 * setters, and each render validates the text that comes back. That result decides what is shown:
 * duplicates mark their fields, another error appears as a hint, and a valid poll brings the
 * preview and enables confirming. The refs serve only to place the focus.
 */
import { useId, useLayoutEffect, useRef } from 'react';
import type { PostPollQuestion } from '#features/posts/adapter/post.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { AddIcon, CloseIcon } from '#ui/icons.ts';
import { pollLimits, validatePollDraft } from './poll.records.ts';

interface PollEditorProps {
  pollQuestion: string;
  setPollQuestion(text: string): void;
  pollOptions: readonly string[];
  setPollOptions(options: string[]): void;
  /**
   * Receives the poll returned by validation, not the raw text of the fields.
   */
  onConfirm(poll: PostPollQuestion): void;
  onRemove(): void;
  disabled?: boolean;
  /**
   * Counts as true when absent.
   */
  canEdit?(): boolean;
}

export function PollEditor(props: PollEditorProps) {
  const { pollQuestion, pollOptions: options, disabled = false, canEdit = () => true } = props;
  const heading = useId();
  const lastOption = useRef<HTMLInputElement>(null);
  const { poll, error, duplicates } = validatePollDraft(pollQuestion, options);
  // Asks canEdit when the event happens, so a permission that ended after the last render still
  // blocks the change.
  const mayChange = () => !disabled && canEdit();
  const setOptions = (next: string[]) => mayChange() && props.setPollOptions(next);

  // The option count of the previous commit. It starts at the current count, so mounting doesn't
  // take the focus.
  const shown = useRef(options.length);
  useLayoutEffect(() => {
    // Going from 2 to 3 options focuses the new field; going from 3 to 2 leaves the focus alone.
    // The layout effect runs after the new field exists and lastOption points at it.
    if (options.length > shown.current) lastOption.current?.focus();
    shown.current = options.length;
  }, [options.length]);

  function add(): void {
    // While the last option is blank, its field is focused instead, so blank options don't pile up
    // through this button.
    if (!options.at(-1)?.trim()) return lastOption.current?.focus();
    setOptions([...options, '']);
  }

  // The index is the key because the text changes while typing, and a key made from it would
  // remount the field and lose the focus. Duplicates are looked up trimmed and in lower case, so "
  // Rosso" and "rosso " both match "rosso"; this must agree with how validatePollDraft builds the
  // set. Changes use with and toSpliced, which copy the parent's array instead of altering it. The
  // remove button disappears at pollLimits.fewest.
  const optionField = (option: string, index: number) => (
    <Field
      key={index}
      ref={index === options.length - 1 ? lastOption : undefined}
      hideLabel
      label={`Opzione ${index + 1}`}
      placeholder={`Opzione ${index + 1}`}
      value={option}
      disabled={disabled}
      aria-invalid={duplicates.has(option.trim().toLowerCase()) || undefined}
      onChange={({ target }) => setOptions(options.with(index, target.value))}
      end={
        options.length > pollLimits.fewest && (
          <IconButton
            icon={CloseIcon}
            label={`Rimuovi opzione ${index + 1}`}
            disabled={disabled}
            onClick={() => setOptions(options.toSpliced(index, 1))}
          />
        )
      }
    />
  );

  // Duplicates take precedence over the general error and are announced as an alert. The add
  // button is gone once pollLimits.most is reached, which is what keeps add from exceeding it.
  return (
    <section aria-labelledby={heading} className="grid gap-2.5 rounded-lg border border-line p-3">
      <div className="-my-2.5 -mr-2.5 flex items-center justify-between">
        <h3 id={heading} className="font-semibold">
          Crea sondaggio
        </h3>
        <IconButton
          icon={CloseIcon}
          label="Rimuovi sondaggio"
          disabled={disabled}
          onClick={props.onRemove}
        />
      </div>
      <Field
        hideLabel
        label="Domanda del sondaggio"
        placeholder="Fai una domanda interessante..."
        value={pollQuestion}
        disabled={disabled}
        onChange={({ target }) => mayChange() && props.setPollQuestion(target.value)}
      />
      {options.map(optionField)}
      {duplicates.size > 0 ? (
        <p role="alert" className="text-xs text-danger">
          Opzioni duplicate non consentite
        </p>
      ) : (
        error && <output className="text-xs text-muted">{error}</output>
      )}
      {options.length < pollLimits.most && (
        <Button
          size="sm"
          icon={AddIcon}
          className="justify-self-start"
          disabled={disabled}
          onClick={add}
        >
          Aggiungi opzione
        </Button>
      )}
      {poll && (
        <div className="grid gap-1.5">
          <p className="text-xs text-muted">Anteprima delle opzioni · nessun voto</p>
          {poll.options.map((option, index) => (
            <p key={index} className="ql-composer-poll-bar wrap-anywhere">
              {option}
            </p>
          ))}
        </div>
      )}
      <footer className="flex items-center justify-between gap-3">
        <span className="text-xs text-muted tabular-nums">
          {options.length}/{pollLimits.most} opzioni
        </span>
        <Button
          size="sm"
          variant="outline"
          disabled={disabled || !poll}
          onClick={() => poll && mayChange() && props.onConfirm(poll)}
        >
          Conferma
        </Button>
      </footer>
    </section>
  );
}
