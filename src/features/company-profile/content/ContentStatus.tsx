import { Button } from '#ui/commands/Button.tsx';
import type { Icon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';

interface ContentStatusProps {
  icon: Icon;
  title: string;
  reader: { hasFailed: boolean; busy: boolean; retry: () => void };
}

/** In the place of a list that is being read for the first time, or could not be. */
export function ContentStatus({ icon, title, reader }: ContentStatusProps) {
  const { hasFailed, busy, retry } = reader;
  return (
    <div role={hasFailed ? 'alert' : 'status'}>
      <Empty
        icon={icon}
        title={title}
        text={
          hasFailed
            ? 'Questi contenuti non sono disponibili. Puoi riprovare.'
            : 'Stiamo recuperando i contenuti.'
        }
        action={
          hasFailed && (
            <Button data-retry busy={busy} onClick={retry}>
              Riprova
            </Button>
          )
        }
      />
    </div>
  );
}
