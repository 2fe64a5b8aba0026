/*
 * Offers the commands for a whole conversation in a popover: favourite, mute, archive and delete.
 * Each of the first three entries is a toggle whose action and text follow the current
 * preferences. A press goes through choose, which closes the menu and hands the action to
 * onAction, with a confirmation in between for deletion. Whether the menu is open belongs to the
 * caller; nothing is kept here.
 */
import type { ReactNode } from 'react';
import type { ActiveContext } from '#core/identity/scope.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { ArchiveIcon, DeleteIcon, MoreIcon, MutedIcon, StarIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Popover } from '#ui/overlays/Popover.tsx';
import { chatDeletionQuestion } from '../actions/deletion.records.ts';
import type { ConversationState, ConversationSummary } from '../sync/chat.records.ts';
import type { PreferenceAction } from '../sync/replies.records.ts';

interface OptionsProps {
  /**
   * Without preferences each toggle offers its first step: pin, mute and archive.
   */
  meta: ConversationState['preferences'];
  open: boolean;
  /**
   * Keeps the menu from opening, though it can still be closed. It does not touch the entries,
   * which isReadOnly disables.
   */
  disabled: boolean;
  isReadOnly: boolean;
  /** Whoever acts, whose conversation it is. */
  actor: ActiveContext;
  summary: ConversationSummary | undefined;
  onOpenChange(open: boolean): void;
  /** `asked` is the conversation as it was when somebody was asked. */
  onAction(action: PreferenceAction, asked?: ConversationSummary): void;
  /** Stands above the entries. */
  children: ReactNode;
}

export function ConversationOptionsMenu(props: OptionsProps) {
  const { meta, open, disabled, isReadOnly, actor, summary, onOpenChange, onAction } = props;
  // Built anew at each render, so the entry is the opposite of the present state: a muted
  // conversation offers 'unmute', any other 'mute'. The const tuples keep the action names as
  // literals, which choose needs for its parameter.
  const entries = [
    meta?.isPinned
      ? ([StarIcon, 'unpin', 'Rimuovi dai preferiti'] as const)
      : ([StarIcon, 'pin', 'Metti in evidenza'] as const),
    meta?.isMuted
      ? ([MutedIcon, 'unmute', 'Riattiva notifiche'] as const)
      : ([MutedIcon, 'mute', 'Silenzia notifiche'] as const),
    meta?.isArchived
      ? ([ArchiveIcon, 'restore', 'Ripristina conversazione'] as const)
      : ([ArchiveIcon, 'archive', 'Archivia conversazione'] as const),
  ];

  async function choose(action: PreferenceAction): Promise<void> {
    // Closed before anything else, so that the popover does not stay open behind the confirmation.
    onOpenChange(false);
    if (action !== 'delete_for_me') return onAction(action);
    // The fields from chatDeletionQuestion are spread last, so where it returns one of those
    // above, its value replaces them.
    const isWanted = await confirm({
      title: 'Eliminare questa chat?',
      text: 'La cronologia verrà rimossa per il tuo profilo. L’altra persona conserverà i messaggi ancora visibili a lei.',
      confirm: 'Elimina chat',
      tone: 'red',
      ...chatDeletionQuestion(actor),
    });
    // This summary is the one from the render in which the entry was pressed. If the conversation
    // changes while the question is open, onAction still gets what the person was asked about. A
    // refusal ends here without a call.
    if (isWanted) onAction(action, summary);
  }

  const label = open ? 'Chiudi opzioni conversazione' : 'Opzioni conversazione';
  return (
    <Popover
      label="Opzioni della conversazione"
      align="end"
      open={open}
      onOpenChange={(next) => onOpenChange(next && !disabled)}
      // Not `disabled`: the focus comes back here while the chosen command runs.
      trigger={<IconButton icon={MoreIcon} label={label} aria-disabled={disabled} />}
    >
      <div className="-m-2.5">
        {props.children}
        {entries.map(([Icon, action, text]) => (
          <button
            key={action}
            type="button"
            disabled={isReadOnly}
            className="ql-chat-entry disabled:opacity-50"
            onClick={() => void choose(action)}
          >
            <Icon className="text-muted" />
            {text}
          </button>
        ))}
        <hr className="mx-3 my-1.5 border-line" />
        <button
          type="button"
          disabled={isReadOnly}
          className="ql-chat-entry text-danger disabled:opacity-50"
          onClick={() => void choose('delete_for_me')}
        >
          <DeleteIcon />
          Elimina chat
        </button>
      </div>
    </Popover>
  );
}
