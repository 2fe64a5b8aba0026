import { useEffect, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { ImageIcon } from '#ui/icons.ts';

/** Less than a signed address lasts. */
const shownMs = 240_000;

type View =
  { status: 'empty' | 'loading' | 'failed' } | { status: 'ready'; url: string; expiresAt: number };

const labels = {
  empty: 'Visualizza allegato',
  loading: 'Caricamento…',
  failed: 'Riprova a visualizzare l’allegato',
};

interface AttachmentProps {
  sign(): Promise<string>;
  disabled: boolean;
}

/** Nothing of a reported picture is fetched until the moderator asks for it. */
export function ModerationAttachment({ sign, disabled }: AttachmentProps) {
  const [view, setView] = useState<View>({ status: 'empty' });
  const fail = () => setView({ status: 'failed' });

  useEffect(() => {
    if (view.status !== 'ready') return;
    const timer = setTimeout(() => setView({ status: 'failed' }), view.expiresAt - Date.now());
    return () => clearTimeout(timer);
  }, [view]);

  function show(): void {
    const expiresAt = Date.now() + shownMs;
    setView({ status: 'loading' });
    sign().then((url) => setView({ status: 'ready', url, expiresAt }), fail);
  }

  if (view.status === 'ready') {
    return (
      <img
        src={view.url}
        alt="Allegato da moderare"
        className="max-h-96 w-full rounded-md bg-sunken object-contain"
        onError={fail}
      />
    );
  }
  return (
    <Button
      size="sm"
      icon={ImageIcon}
      busy={view.status === 'loading'}
      disabled={disabled}
      onClick={show}
    >
      {labels[view.status]}
    </Button>
  );
}
