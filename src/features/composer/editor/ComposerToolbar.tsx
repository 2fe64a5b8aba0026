/*
 * Offers the tools that add something to a post: images, mentions, writing tools, a poll and a
 * link, followed by the resume control and the publish button given by the caller. Most buttons
 * write to the composer's settings or call back, and only the link popover's open state is local.
 * Which tools appear depends on whether there is a postWorkflow and whether the composer is modal.
 */
import { type ReactNode, type RefCallback, useRef, useState } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { Field } from '#ui/forms/Field.tsx';
import { ImageIcon, LinkIcon, MentionIcon, PollIcon, WritingToolsIcon } from '#ui/icons.ts';
import { Dot } from '#ui/marks/Dot.tsx';
import { Popover } from '#ui/overlays/Popover.tsx';
import { postImageTypes } from '../pieces/photo.records.ts';
import type { Composer } from './useComposer.ts';

interface ComposerToolbarProps {
  composer: Composer;
  /**
   * Gives the owner the hidden file input. No change handler is set on it here, so the chosen
   * files have to be read through this ref.
   */
  chooserRef: RefCallback<HTMLInputElement>;
  /** Null where nobody can be mentioned. */
  onMention: (() => void) | null;
  /** The publish button. */
  children: ReactNode;
}

export function ComposerToolbar(toolbar: ComposerToolbarProps) {
  // The mention button cancels mousedown, because the press would otherwise take the focus, and
  // with it the caret, out of the text.
  const { composer, chooserRef, onMention, children } = toolbar;
  // The two flags are not interchangeable. The link button depends on isHalted and the field
  // inside on isLocked, so a composer that is locked but not halted still lets the link be read,
  // though not edited.
  const { props, settings, isLocked, isHalted, change } = composer;
  // A second hold on the same input, so that the visible image button can open the system's file
  // chooser by clicking it.
  const chooser = useRef<HTMLInputElement>(null);
  const [isLinkOpen, setLinkOpen] = useState(false);
  // The writing tools are a toggle over composerMode: 'ai' goes back to 'compact', and any other
  // mode goes to 'ai'.
  const isWriting = settings.composerMode === 'ai';
  return (
    <div
      data-composer-toolbar
      data-editor-footer={props.viewportBound ? '' : undefined}
      className={cx(
        'ql-composer-toolbar',
        props.viewportBound && 'bg-page pb-[max(var(--quillorant-safe-bottom),4px)]',
      )}
    >
      <input
        ref={(input) => {
          // One element has to reach two refs. The braces return nothing, so React reports removal
          // by calling with null; both refs receive it, and chooserRef must accept null.
          chooser.current = input;
          chooserRef(input);
        }}
        type="file"
        hidden
        multiple
        accept={props.postWorkflow ? postImageTypes.join() : 'image/*'}
        disabled={isLocked}
      />
      <IconButton
        icon={ImageIcon}
        label="Aggiungi immagini"
        disabled={isLocked}
        onClick={() => chooser.current?.click()}
      />
      {props.postWorkflow && (
        <IconButton
          icon={MentionIcon}
          label="Menziona un profilo"
          title="Menziona"
          disabled={isHalted || !onMention}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onMention?.()}
        />
      )}
      {!props.postWorkflow && props.legacy?.writingTools && (
        <IconButton
          icon={WritingToolsIcon}
          label={isWriting ? 'Chiudi strumenti di scrittura' : 'Strumenti di scrittura'}
          aria-expanded={isWriting}
          disabled={isLocked}
          onClick={() => change({ composerMode: isWriting ? 'compact' : 'ai' })}
        />
      )}
      {props.isModal && (
        <>
          <IconButton
            icon={PollIcon}
            label="Aggiungi o modifica sondaggio"
            variant={settings.pollEditing ? 'soft' : 'plain'}
            aria-expanded={settings.pollEditing}
            disabled={isLocked}
            onClick={() => change({ pollEditing: !settings.pollEditing })}
          />
          <Popover
            label="Link del post"
            side="top"
            open={isLinkOpen}
            onOpenChange={setLinkOpen}
            trigger={
              <IconButton
                icon={LinkIcon}
                label="Aggiungi o modifica link"
                disabled={isHalted}
                badge={settings.externalLink.trim() && <Dot className="m-1.5" />}
              />
            }
          >
            <Field
              hideLabel
              label="Link"
              placeholder="Link..."
              inputMode="url"
              autoCapitalize="off"
              spellCheck={false}
              value={settings.externalLink}
              disabled={isLocked}
              onChange={({ target }) => change({ externalLink: target.value })}
              onKeyDown={(event) => {
                // The link is already in the settings from each keystroke, so Enter has nothing to
                // save and merely closes the popover.
                if (event.key !== 'Enter') return;
                // Keeps Enter from also submitting a form that may surround the composer.
                event.preventDefault();
                setLinkOpen(false);
              }}
            />
          </Popover>
        </>
      )}
      <span className="grow" />
      {props.draftResumeControl}
      {children}
    </div>
  );
}
