import { publicWebOrigin } from '#core/address.ts';
import { CopyIcon, DeleteIcon, EditIcon, HideIcon, MoreIcon, ReportIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/IconButton.tsx';
import { Menu, MenuItem } from '#ui/Menu.tsx';
import { toast } from '#ui/toast.tsx';
import { SaveButton } from '../interactions/SaveButton.tsx';
import type { useReportPost } from '../media/useReportPost.ts';
import type { PostCardModel } from './usePostCard.ts';
import type { PostRemoval } from './useRemoval.ts';
import { useWhenHidden } from './useWhenHidden.ts';

interface PostCardMenuProps {
  card: PostCardModel;
  removal: PostRemoval;
  report: ReturnType<typeof useReportPost>;
  /** Null until it was opened once: most menus never are. */
  open: boolean | null;
  onOpenChange(open: boolean): void;
  /** Shown on the card; null takes back what was said before. */
  onFailure(text: string | null): void;
}

export function PostCardMenu({ open, onOpenChange, ...entries }: PostCardMenuProps) {
  const { isCurrent } = entries.card;
  const change = (next: boolean) => (!next || isCurrent()) && onOpenChange(next);
  const trigger = (
    <IconButton
      icon={MoreIcon}
      label="Azioni post"
      aria-haspopup="menu"
      className="ql-post-tool"
      onClick={open === null ? () => change(true) : undefined}
    />
  );
  if (open === null) return trigger;
  return (
    <Menu modal={false} trigger={trigger} open={open} onOpenChange={change}>
      <Entries {...entries} onClose={() => onOpenChange(false)} />
    </Menu>
  );
}

type EntriesProps = Omit<PostCardMenuProps, 'open' | 'onOpenChange'> & { onClose(): void };

function Entries({ card, removal, report, onFailure, onClose }: EntriesProps) {
  const { post, can, isCurrent, postService } = card;
  useWhenHidden(onClose);

  async function copyLink(): Promise<void> {
    if (!isCurrent()) return;
    try {
      await navigator.clipboard.writeText(`${publicWebOrigin()}/Post?id=${post.id}`);
      onFailure(null);
      toast.success('Link copiato');
    } catch {
      onFailure('Impossibile copiare il link. Riprova.');
    }
  }

  const hide = () =>
    removal.hide().catch(() => onFailure('Impossibile nascondere il post. Riprova.'));

  return (
    <>
      {can.edit && (
        <MenuItem icon={EditIcon} onSelect={card.edit}>
          Modifica
        </MenuItem>
      )}
      {can.delete && (
        <MenuItem
          icon={DeleteIcon}
          tone="red"
          disabled={removal.state === 'collapsing'}
          onSelect={removal.askOrRemove}
        >
          {removal.state === 'confirming' ? 'Sì, elimina' : 'Elimina'}
        </MenuItem>
      )}
      <MenuItem icon={CopyIcon} onSelect={() => void copyLink()}>
        Copia link
      </MenuItem>
      <SaveButton variant="menu" post={post} service={postService} />
      {can.hide && (
        <MenuItem icon={HideIcon} onSelect={() => void hide()}>
          Nascondi
        </MenuItem>
      )}
      {can.report && (
        <MenuItem
          icon={ReportIcon}
          disabled={report.status === 'sending' || report.status === 'success'}
          onSelect={() => void report.report()}
        >
          {report.status === 'success' ? 'Segnalazione inviata' : 'Segnala post'}
        </MenuItem>
      )}
    </>
  );
}
