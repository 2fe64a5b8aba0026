import type { ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon } from '#ui/icons.ts';

interface CollectionFrameProps {
  title: string;
  text: string;
  /** Stands before the title. */
  lead: ReactNode;
  /** The first read has ended, also with an error. */
  isSettled: boolean;
  isBusy: boolean;
  onReload(): void;
  children: ReactNode;
}

export function CollectionFrame(props: CollectionFrameProps) {
  const { title, text, lead, isSettled, isBusy, onReload, children } = props;
  return (
    <section
      aria-label={title}
      data-persistent-page-ready={isSettled || undefined}
      data-ui-navigation-ready={isSettled || undefined}
      className="mx-auto flex w-full max-w-170 flex-col gap-4"
    >
      <header className="flex flex-col items-start gap-2">
        <div className="flex items-center gap-2">
          {lead}
          <h1 className="text-2xl font-bold">{title}</h1>
        </div>
        <p className="text-pretty text-muted">{text}</p>
        <Button size="sm" icon={RetryIcon} busy={isBusy} onClick={onReload}>
          Aggiorna elenco
        </Button>
      </header>
      {children}
    </section>
  );
}

export function CollectionUnavailable({ children }: { children: ReactNode }) {
  return (
    <p
      role="alert"
      data-persistent-page-ready="true"
      data-ui-navigation-ready="true"
      className="px-6 py-12 text-center text-muted"
    >
      {children}
    </p>
  );
}
