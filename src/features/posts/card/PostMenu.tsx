/*
 * Fills the menu of a post with the entries that its permissions allow. Most entries hand over to
 * the card, removal or report objects from the parent; copying the link is done here. Failures go
 * to the card through onFailure, where they remain readable after the menu has closed.
 */
import { publicWebOrigin } from '#core/routing/address.ts';
import { CopyIcon, DeleteIcon, EditIcon, HideIcon, ReportIcon, SaveIcon } from '#ui/icons.ts';
import { Menu, MenuItem } from '#ui/overlays/Menu.tsx';
import type { OverlayProps } from '#ui/overlays/overlay.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { saveLabel, SaveSwitch } from '../interactions/SaveButton.tsx';
import type { useReportPost } from '../media/useReportPost.ts';
import { subjectOf } from './card.records.ts';
import type { PostCardModel } from './usePostCard.ts';
import type { PostRemoval } from './useRemoval.ts';
import { useWhenHidden } from './useWhenHidden.ts';

export interface PostMenuEntries {
  card: PostCardModel;
  /**
   * The same object that the card uses, so a question asked from the menu appears on the card and
   * the entry here changes with it.
   */
  removal: PostRemoval;
  report: ReturnType<typeof useReportPost>;
  /** Shown on the card; null takes back what was said before. */
  onFailure(text: string | null): void;
}

type PostMenuProps = PostMenuEntries & Required<OverlayProps>;

export default function PostMenu(props: PostMenuProps) {
  // The menu is opened from outside, so each change that it reports is passed on as a close.
  const { open, onClose } = props;
  return (
    // A modal one would keep the focus from the question that "Elimina" asks on the card.
    <Menu modal={false} label="Azioni post" open={open} onOpenChange={onClose}>
      <Entries {...props} />
    </Menu>
  );
}

function Entries({ card, removal, report, onFailure, onClose }: PostMenuProps) {
  const { post, can, isCurrent, postService } = card;
  // Hands over the same onClose that the menu itself uses.
  useWhenHidden(onClose);

  async function copyLink(): Promise<void> {
    if (!isCurrent()) return;
    // The try covers a refused write as well as a browser that offers no clipboard here, where
    // reading writeText throws. Both end in the same message.
    try {
      // The link carries the id from subjectOf(post), the same subject that the card gives to its
      // report.
      await navigator.clipboard.writeText(`${publicWebOrigin()}/Post?id=${subjectOf(post).id}`);
      // Clears an earlier failure, so that it does not stand on the card beside the new success
      // message.
      onFailure(null);
      toast.success('Link copiato');
    } catch {
      onFailure('Impossibile copiare il link. Riprova.');
    }
  }

  // The rejection is handled here, which is why the entry can call hide with void and leave no
  // unhandled promise.
  const hide = () =>
    removal.hide().catch(() => onFailure('Impossibile nascondere il post. Riprova.'));

  // "Elimina" and "Sì, elimina" are one entry with one handler: its label follows removal.state,
  // and it is disabled while the card collapses. The report entry is blocked while sending and
  // after success, but any other status, such as after a failure, lets it be chosen again.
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
      <SaveSwitch post={post} service={postService}>
        {(state) => (
          <MenuItem icon={SaveIcon} disabled={state.isResting} onSelect={() => state.toggle()}>
            {saveLabel(state)}
          </MenuItem>
        )}
      </SaveSwitch>
      {can.hide && (
        <MenuItem icon={HideIcon} onSelect={() => void hide()}>
          Nascondi
        </MenuItem>
      )}
      {can.report && (
        <MenuItem
          icon={ReportIcon}
          data-final
          disabled={report.status === 'sending' || report.status === 'success'}
          onSelect={() => void report.report()}
        >
          {report.status === 'success' ? 'Segnalazione inviata' : 'Segnala post'}
        </MenuItem>
      )}
    </>
  );
}
