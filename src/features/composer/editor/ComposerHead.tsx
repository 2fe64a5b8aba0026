/*
 * Shows the author's picture and name, the audience picker, and one button at the far end that
 * depends on the mode. The composer supplies settings and permission, while the identity comes
 * from the active user context. A chosen audience is not stored here but handed to the caller
 * through onAudience.
 */
import { useUserContext } from '#core/identity/userContext.ts';
import { AudiencePicker } from '#features/posts/card/AudiencePicker.tsx';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, FullEditorIcon } from '#ui/icons.ts';
import type { Audience } from '../workflow/postWorkflow.records.ts';
import type { Composer } from './useComposer.ts';

const atEnd = '-mr-2.5 ml-auto text-muted';

/** Who writes, for whom, and the way into or out of the full editor. */
export function ComposerHead(props: { composer: Composer; onAudience(privacy: Audience): void }) {
  // isAllowed is a function: the picker receives it uncalled and the editor button calls it on
  // click, so the answer is that of the moment and not of the last render.
  const { settings, isLocked, isHalted, isAllowed } = props.composer;
  // The inline composer can offer only the full editor and the modal one only the exit, so the two
  // buttons never appear together.
  const { postWorkflow, isModal, onOpenChange, draftExitRequest } = props.composer.props;
  const { activeContext: author } = useUserContext();
  // Only a null or undefined displayName falls back; an empty string would be shown as it is.
  const name = author.displayName ?? (author.context_type === 'company' ? 'Azienda' : 'Profilo');
  return (
    <div className="ql-composer-head">
      <AvatarImage identity={author} src={author.imageUrl} name={name} size={36} />
      <span className="truncate font-semibold">{name}</span>
      {postWorkflow && (
        <AudiencePicker
          plainTrigger
          showLabel
          author={author.context_type}
          value={settings.privacy}
          disabled={isHalted}
          isCurrent={isAllowed}
          triggerIconClassName="size-3.5"
          onChange={props.onAudience}
        />
      )}
      {!isModal && onOpenChange && (
        <IconButton
          icon={FullEditorIcon}
          label="Editor avanzato"
          className={atEnd}
          disabled={isLocked}
          onClick={() => isAllowed() && onOpenChange(true)}
        />
      )}
      {isModal && draftExitRequest && (
        <IconButton
          icon={CloseIcon}
          label="Chiudi editor"
          className={atEnd}
          onClick={() => draftExitRequest()}
        />
      )}
    </div>
  );
}
