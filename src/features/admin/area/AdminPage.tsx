import type { ReactNode } from 'react';
import { SecurityIcon } from '#ui/icons.ts';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';

interface AdminPageProps {
  label: string;
  /** The small line over the title. */
  kicker?: string;
  title?: string;
  text?: string;
  /** False until the first read has ended, also with an error. */
  isReady?: boolean;
  children: ReactNode;
}

/** The column and the heading of an administration screen. */
export function AdminPage(props: AdminPageProps) {
  const { label, kicker = 'Amministrazione', title = label, isReady = true } = props;
  return (
    <section
      aria-label={label}
      data-persistent-page-ready={isReady}
      data-ui-navigation-ready={isReady}
      className="mx-auto flex w-full max-w-3xl flex-col gap-4 py-4"
    >
      <header className="flex flex-col gap-1">
        <p className="flex items-center gap-1.5 text-xs font-semibold text-sky-ink">
          <SecurityIcon className="size-4" />
          {kicker}
        </p>
        <SectionHeading level={1} text={props.text}>
          {title}
        </SectionHeading>
      </header>
      {props.children}
    </section>
  );
}
