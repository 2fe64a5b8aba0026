/*
 * Shows a button that asks for the address of one reported picture, then puts the picture in the
 * button's place. The session holds the address and its loading status, while step records whether
 * the moderator has asked and whether the picture itself failed.
 */
import { useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import {
  type CommentImageSession,
  type CommentImageState,
  createCommentImageSession,
} from '#features/composer/comments/imageSession.controller.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ImageIcon } from '#ui/icons.ts';

interface AttachmentProps {
  sign(): Promise<string>;
  disabled: boolean;
}

/** Nothing of a reported picture is fetched until the moderator asks for it. */
export function ModerationAttachment({ sign, disabled }: AttachmentProps) {
  const [{ status, url }, session] = useController<CommentImageState, CommentImageSession>(
    () => createCommentImageSession(sign),
    '',
  );
  const [step, setStep] = useState<'unasked' | 'asked' | 'broken'>('unasked');
  // The url may still be set after the picture failed to load, so it is 'broken' that brings the
  // button back.
  if (url && step === 'asked') {
    return (
      <img
        src={url}
        alt="Allegato da moderare"
        className="max-h-96 w-full rounded-md bg-sunken object-contain"
        onError={() => setStep('broken')}
      />
    );
  }
  const isLoading = step === 'asked' && status === 'loading';
  // A failed request for the address leaves step at 'asked', so that case gets the retry label
  // too.
  const label = step === 'unasked' ? 'Visualizza allegato' : 'Riprova a visualizzare l’allegato';
  return (
    <Button
      data-retry={step !== 'unasked' || undefined}
      size="sm"
      icon={ImageIcon}
      busy={isLoading}
      disabled={disabled}
      onClick={() => {
        setStep('asked');
        void session.refresh();
      }}
    >
      {isLoading ? 'Caricamento…' : label}
    </Button>
  );
}
