/*
 * Provides the visible parts of a comment composer: the form that arranges them, the send button,
 * the image picker and the preview of a chosen image. The text, the image and the sending belong
 * to the caller, who passes values in and gets events back through callbacks. A press on the send
 * button submits the surrounding form, which calls `onSend`, so that button has to be placed
 * inside the layout, as one of its `actions`. Only the preview keeps state, namely the temporary
 * address of its image and whether the viewer is open.
 */
import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from 'react';
import { ImageViewerDialog } from '#features/posts/viewer/ImageViewerDialog.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import type { TextLimit } from '#ui/forms/FieldLine.tsx';
import { useFitToText } from '#ui/forms/useFitToText.ts';
import { CloseIcon, ImageIcon, SendIcon } from '#ui/icons.ts';

interface CommentComposerLayoutProps {
  avatar?: ReactNode;
  attachmentPreview?: ReactNode;
  /** Says what is being answered. */
  reply?: ReactNode;
  /**
   * `maxLength` is left out so that the length is governed by `limit` alone, whose attributes are
   * also spread after these and win over them.
   */
  input: Omit<ComponentProps<'textarea'>, 'maxLength'>;
  /** Of the text in it. */
  limit: TextLimit;
  attachment?: ReactNode;
  actions: ReactNode;
  onSend(): void;
}

export function CommentComposerLayout(props: CommentComposerLayoutProps) {
  const form = useRef<HTMLFormElement>(null);
  useFitToText(form, props.input.value);
  return (
    <form
      ref={form}
      className="ql-post-inline-composer w-full"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page. `onSend` runs at
        // every submit, so the layout does not judge whether there is anything to send.
        event.preventDefault();
        props.onSend();
      }}
    >
      {props.attachmentPreview}
      {props.reply && <p className="flex items-center gap-2 text-xs text-muted">{props.reply}</p>}
      <div className="ql-post-inline-composer-row">
        {props.avatar && <span className="mb-1.5 flex shrink-0">{props.avatar}</span>}
        <div className="ql-post-inline-composer-entry">
          <textarea
            rows={1}
            {...props.input}
            {...props.limit.control}
            className="field-sizing-content max-h-40 min-h-11 w-full min-w-0 resize-none bg-transparent py-2.5 pl-4 text-base outline-none last:pr-4"
          />
          {props.attachment}
        </div>
        {props.actions}
      </div>
      {props.limit.line}
    </form>
  );
}

/** It keeps the keyboard's focus when the comment has left and nothing remains to be sent. */
export function CommentSendButton({ disabled, busy }: { disabled: boolean; busy: boolean }) {
  // A button with the real `disabled` attribute could not hold the focus. `aria-disabled` only
  // announces the state, so the click handler has to cancel the click, which also keeps the form
  // from being submitted.
  return (
    <IconButton
      type="submit"
      icon={SendIcon}
      label="Invia commento"
      variant={disabled ? 'soft' : 'filled'}
      busy={busy}
      aria-disabled={disabled}
      className={disabled ? 'cursor-default opacity-45' : undefined}
      onClick={(event) => disabled && event.preventDefault()}
    />
  );
}

interface CommentImageAttachButtonProps {
  disabled: boolean;
  uploading: boolean;
  /**
   * Called once for each chosen file, possibly after the button has been unmounted, so it must not
   * rely on a mounted component.
   */
  onSelect(file: File): void;
}

export function CommentImageAttachButton(props: CommentImageAttachButtonProps) {
  const input = useRef<HTMLInputElement>(null);
  // A phone's picker hides the page, which may unmount this. React would then miss the choice.
  useEffect(() => {
    // Runs after every render, so the handler calls the latest `onSelect`. Assigning `onchange`
    // replaces the previous handler instead of adding one. There is no cleanup on purpose: the
    // detached input keeps its last handler and can still deliver the file.
    const picker = input.current!;
    // oxlint-disable-next-line unicorn/prefer-add-event-listener
    picker.onchange = () => {
      // Read before the value is reset, since the reset empties `files` too.
      const file = picker.files?.[0];
      // The same file can be chosen again.
      picker.value = '';
      // A picker that was closed without a choice leaves no file to hand on.
      if (file) props.onSelect(file);
    };
  });
  return (
    <>
      <IconButton
        icon={ImageIcon}
        label="Aggiungi immagine al commento"
        className="text-muted"
        disabled={props.disabled}
        busy={props.uploading}
        onClick={() => input.current?.click()}
      />
      <input ref={input} hidden type="file" accept="image/jpeg,image/png,image/webp" />
    </>
  );
}

interface CommentAttachmentPreviewProps {
  file: Blob;
  disabled: boolean;
  onRemove(): void;
}

export function CommentAttachmentPreview({ file, ...props }: CommentAttachmentPreviewProps) {
  // Undefined in the first render, until the effect has made an address for the file.
  const [url, setUrl] = useState<string>();
  const [isViewing, setViewing] = useState(false);
  useEffect(() => {
    // Made in an effect, so that each address has a cleanup that revokes it. Otherwise the browser
    // would hold the blob in memory until the page is closed.
    const made = URL.createObjectURL(file);
    // oxlint-disable-next-line react/set-state-in-effect
    setUrl(made);
    // Runs when another file arrives and when the preview goes away; the old address stops working
    // then.
    return () => URL.revokeObjectURL(made);
  }, [file]);
  // The remove button lies beside the preview button, not within it, because buttons must not be
  // nested. `disabled` locks only the removal; the image can still be viewed.
  return (
    <div className="relative mt-1 size-20">
      <Pressable
        aria-label="Apri anteprima allegato"
        className="size-full overflow-hidden rounded-md bg-sunken"
        onClick={() => setViewing(true)}
      >
        <img src={url} alt="Anteprima allegato" className="size-full object-cover" />
      </Pressable>
      <span className="absolute -top-2 -right-2 flex">
        <Pressable
          aria-label="Rimuovi allegato dalla bozza"
          className="ql-press ql-reach rounded-full border border-line bg-surface p-1"
          disabled={props.disabled}
          onClick={props.onRemove}
        >
          <CloseIcon className="size-4" />
        </Pressable>
      </span>
      <ImageViewerDialog imageUrl={url} open={isViewing} onOpenChange={setViewing} />
    </div>
  );
}
