import type { ReactNode, Ref } from 'react';
import { cx } from '#ui/cx.ts';

interface HomeLayoutProps {
  ref?: Ref<HTMLDivElement>;
  greeting: string;
  /** As whom the person acts, when they could choose. */
  modeLabel?: string | null;
  header?: ReactNode;
  /** For a reminder to complete the profile. Ours is a page of its own, "Progressi". */
  completion?: ReactNode;
  stories?: ReactNode;
  composer?: ReactNode;
  /** The feed. */
  children: ReactNode;
}

/** Home from top to bottom, live or as it was saved. */
export function HomeLayout(props: HomeLayoutProps) {
  const { greeting, modeLabel, header, completion, stories, composer, children } = props;
  return (
    <div
      ref={props.ref}
      data-page-name="Home"
      className="ql-home-view mx-auto w-full max-w-170 px-3 pt-4 sm:px-5"
    >
      <section aria-label="Benvenuto" className="ql-home-intro">
        <h1 className="truncate text-xl font-bold sm:text-2xl">{greeting}</h1>
        {modeLabel && (
          <p className="truncate text-2xs font-bold text-muted uppercase">
            Modalità attiva: {modeLabel}
          </p>
        )}
        {header && <div className="ql-home-intro-media">{header}</div>}
      </section>
      {completion}
      {stories}
      <div className="min-w-0">
        {composer}
        {children}
      </div>
    </div>
  );
}

interface ComposerContainerProps {
  /** The dialog around it is the frame already. */
  isModal?: boolean;
  /** Fills what is left of the screen's height. */
  viewportBound?: boolean;
  id?: string;
  children: ReactNode;
}

/** The empty feed leads here by its id. */
export function ComposerContainer(props: ComposerContainerProps) {
  const { isModal, viewportBound, id = 'vesk-composer', children } = props;
  return (
    <div
      id={id}
      className={viewportBound ? 'flex min-h-0 grow flex-col overflow-hidden' : 'mb-4 w-full'}
    >
      <div
        className={cx(
          viewportBound && 'flex min-h-0 grow flex-col',
          !isModal && '-mx-2.5 rounded-lg border border-line bg-surface shadow-card',
          // The caret shows the focus of the text; the card's edge shows it to those who look for a ring.
          !isModal && 'has-[textarea:focus-visible]:border-field',
        )}
      >
        {children}
      </div>
    </div>
  );
}
