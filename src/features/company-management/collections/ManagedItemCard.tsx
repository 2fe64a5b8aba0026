/*
 * Draws one project or need as a card, with a menu and quick actions for those who may manage it.
 * The card keeps no state: each press ends in `onEdit` or in `onCommand` with an action and, where
 * needed, fields, and the new look arrives with the next `item`. Deleting and pausing ask for
 * confirmation first, the other actions are sent at once. Status and visibility are read through
 * `statusOf` and `visibilityOf`, so missing values get the same defaults as elsewhere.
 */
import { labelOf } from '#features/company-profile/reality/vocabulary.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import {
  ArchiveIcon,
  CheckIcon,
  CopyIcon,
  DeleteIcon,
  EditIcon,
  FlashIcon,
  HideIcon,
  MoreIcon,
  PauseIcon,
  PlayIcon,
  ShowIcon,
} from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Menu, MenuItem, MenuSeparator } from '#ui/overlays/Menu.tsx';
import {
  type CollectionAction,
  type CollectionItem,
  type CollectionKind,
  isLiveProjectStatus,
  needStatusLabels,
  needVisibilityLabels,
  projectStatusLabels,
  projectVisibilityLabels,
  statusOf,
  visibilityOf,
} from './collection.records.ts';
import { collectionTexts, itemDetails } from './collectionTexts.records.ts';
import { duplicateCollectionItem } from './itemForms.records.ts';

interface ItemCardProps {
  kind: CollectionKind;
  item: CollectionItem;
  canManage: boolean;
  /**
   * The editor passes its lock here, which closes the menu button and the quick actions together.
   */
  busy: boolean;
  onEdit(): void;
  /**
   * Carries no id: the caller adds that of the card's item. `fields` accompany only a create and
   * an update.
   */
  onCommand(action: CollectionAction, fields?: object): void;
}

export function ManagedItemCard(props: ItemCardProps) {
  const { kind, item, canManage } = props;
  const { facts, chips } = itemDetails(kind, item);
  // For a project urgency is one of its statuses, for a need it is a field of its own beside the
  // status. An urgent need can therefore be paused and still carry the mark.
  const isUrgent = (kind === 'projects' ? statusOf(item) : item.urgency) === 'urgent';
  // The chips pass through a `Set` because their text is also their React key: a skill entered
  // twice, or one that reads like the work mode, would otherwise give two equal keys. Without
  // chips the wrapper is an empty element, which its `empty:hidden` class takes out of the layout.
  return (
    <article
      aria-label={item.title}
      className="flex flex-col gap-2 rounded-lg border border-line bg-surface p-4"
    >
      <div className="flex items-center gap-2">
        <h4 className="min-w-0 grow truncate font-semibold">{item.title}</h4>
        {canManage && isUrgent && (
          <StatusPill tone="amber" icon={FlashIcon}>
            Urgente
          </StatusPill>
        )}
        {canManage && <ActionsMenu {...props} />}
      </div>
      {item.description && (
        <p className="line-clamp-2 wrap-anywhere text-muted">{item.description}</p>
      )}
      {facts.length > 0 && (
        <p title={facts.join(' • ')} className="line-clamp-2 text-xs text-muted">
          {facts.join(' • ')}
        </p>
      )}
      <div className="flex flex-wrap gap-1.5 empty:hidden">
        {[...new Set(chips)].map((chip) => (
          <Chip key={chip}>{chip}</Chip>
        ))}
      </div>
      {canManage && <QuickActions {...props} />}
    </article>
  );
}

function ActionsMenu({ kind, item, busy, onEdit, onCommand }: ItemCardProps) {
  const texts = collectionTexts[kind];
  // The item's title stands in the question, so that the person sees which one is about to go. A
  // declined question sends nothing.
  async function remove(): Promise<void> {
    if (await confirm({ title: texts.deletion, text: item.title, confirm: 'Elimina', tone: 'red' }))
      onCommand('delete');
  }
  // Duplicating is an ordinary create with fields copied from this item, so the copy is a new item
  // and the original is not touched.
  return (
    <Menu
      trigger={
        <IconButton icon={MoreIcon} label={texts.menu} disabled={busy} className="-my-3 -mr-2" />
      }
    >
      <MenuItem icon={EditIcon} onSelect={onEdit}>
        Modifica
      </MenuItem>
      <MenuItem
        icon={CopyIcon}
        onSelect={() => onCommand('create', duplicateCollectionItem(kind, item))}
      >
        Duplica
      </MenuItem>
      <MenuItem icon={ArchiveIcon} onSelect={() => onCommand('archive')}>
        Archivia
      </MenuItem>
      <MenuSeparator />
      <MenuItem icon={DeleteIcon} tone="red" onSelect={() => void remove()}>
        Elimina
      </MenuItem>
    </Menu>
  );
}

function QuickActions({ kind, item, busy, onCommand }: ItemCardProps) {
  const isProject = kind === 'projects';
  const [status, visibility] = [statusOf(item), visibilityOf(item)];
  // A project counts as live as an idea, active or urgent, a need only when active. A need in
  // draft thus shows the pause icon, and a press activates it.
  const isLive = isProject ? isLiveProjectStatus(item) : status === 'active';
  const isPublic = visibility === 'public';
  /** The button shows the state, not what a press does to it. */
  async function pause(): Promise<void> {
    // The warning about visitors is tied to visibility alone; for a team or private item the
    // question comes without it.
    const { title, text } = collectionTexts[kind].pause;
    // Visitors miss only what they saw.
    const question = { title, text: isPublic ? text : undefined, confirm: 'Metti in pausa' };
    if (await confirm(question)) onCommand('pause');
  }
  // An archived or completed project gets neither button, though its status chip can still
  // activate it. An urgent one keeps only the button that completes it.
  const isGoingOn = isProject && status !== 'archived' && status !== 'completed';
  // A disabled fieldset disables the native buttons inside it, so the lock is set in one place.
  // The visibility chip knows two targets: public becomes private, and both team and private
  // become public. A press on a team item therefore cannot be undone with the chip, which next
  // leads to private; returning to team takes the edit form.
  return (
    <fieldset
      disabled={busy}
      className="mt-1 flex min-w-0 flex-wrap items-center gap-2 border-t border-line pt-3"
    >
      <Chip
        selected={isLive}
        icon={isLive ? PlayIcon : PauseIcon}
        onClick={() => (isLive ? void pause() : onCommand('activate'))}
      >
        {labelOf(isProject ? projectStatusLabels : needStatusLabels, status, 'Stato')}
      </Chip>
      <Chip
        selected={isPublic}
        icon={isPublic ? ShowIcon : HideIcon}
        onClick={() => onCommand('update', { visibility: isPublic ? 'private' : 'public' })}
      >
        {labelOf(
          isProject ? projectVisibilityLabels : needVisibilityLabels,
          visibility,
          'Visibilità',
        )}
      </Chip>
      {isGoingOn && (
        <div className="flex gap-2 sm:ml-auto">
          {status !== 'urgent' && (
            <Button size="sm" icon={FlashIcon} onClick={() => onCommand('urgent')}>
              Urgente
            </Button>
          )}
          <Button size="sm" icon={CheckIcon} onClick={() => onCommand('complete')}>
            Completa
          </Button>
        </div>
      )}
    </fieldset>
  );
}
