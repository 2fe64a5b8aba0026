/*
 * Frames the figures a worker reads about their own profile. It goes from a waiting screen to
 * either a refusal or failure, or the full page with heading, name, time of the data and note. The
 * caller hands in the result of useOwnFigures and all the wording; its children are a function,
 * called only once data is there, so they need not handle its absence.
 */
import type { ReactNode } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { formatDate } from '#core/display/format.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { ErrorIcon, PersonIcon, PrivateIcon, RetryIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { StatusScreen } from '#ui/states/StatusScreen.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import type { OwnFigures } from './useOwnFigures.ts';

interface FiguresPageProps<T> {
  figures: OwnFigures<T>;
  /**
   * All six are required, since any of the views can come up for the same page.
   */
  texts: Record<'title' | 'refresh' | 'note' | 'forbidden' | 'loading' | 'error', string>;
  badge: ReactNode;
  onClose(): void;
  children(data: T): ReactNode;
}

/**
 * Spread on the view without data; the waiting screen is not given these marks here.
 */
const settled = { 'data-persistent-page-ready': true, 'data-ui-navigation-ready': true };

/** What analytics and progress share: their waiting and refusing views, and their heading. */
export function FiguresPage<T extends { profile: { name: string }; generated_at: string }>(
  props: FiguresPageProps<T>,
) {
  const { figures, texts, badge, onClose, children } = props;
  const { phase, data, refresh } = figures;
  const isOnline = useOnline();
  // Asked before data, so waiting hides figures that may still be held.
  if (phase === 'loading') return <StatusScreen logoOnly>{texts.loading}</StatusScreen>;
  // Decided by data and not by phase: if a later reading fails while older figures are held, the
  // page stays up instead of giving way to the error.
  if (!data) {
    // Past the waiting screen, no data without an error means the reader may not see it. That view
    // has no retry button and is not announced as an alert, and being offline changes the wording
    // of a failure only.
    const hasFailed = phase === 'error';
    return (
      <div {...settled} role={hasFailed ? 'alert' : undefined}>
        <Empty
          isPage
          icon={hasFailed ? ErrorIcon : PrivateIcon}
          title={!hasFailed ? texts.forbidden : isOnline ? texts.error : offlineText}
          action={
            <div className="flex flex-wrap justify-center gap-2">
              {hasFailed && (
                <Button
                  variant="filled"
                  icon={RetryIcon}
                  busy={figures.isReading}
                  onClick={refresh}
                >
                  Riprova
                </Button>
              )}
              <Button onClick={onClose}>Torna al profilo</Button>
            </div>
          }
        />
      </div>
    );
  }
  // An empty name falls back to a general label. Date and time both come from generated_at, so
  // they tell the age of the figures and not when the page was opened.
  return (
    <Page>
      <PageHeader
        eyebrow="Profilo lavoratore"
        title={texts.title}
        actions={<IconButton icon={PersonIcon} label="Torna al profilo" onClick={onClose} />}
        refresh={{ label: texts.refresh, onClick: refresh }}
      />
      <div className="flex items-center justify-between gap-3">
        <div className="min-w-0">
          <p className="truncate text-base font-semibold">
            {data.profile.name || 'Profilo lavoratore'}
          </p>
          <p className="text-xs text-muted">
            Aggiornato {formatDate(data.generated_at, 'dayMonth')} ·{' '}
            {formatDate(data.generated_at, 'time')}
          </p>
        </div>
        {badge}
      </div>
      <Note>{texts.note}</Note>
      {children(data)}
    </Page>
  );
}
