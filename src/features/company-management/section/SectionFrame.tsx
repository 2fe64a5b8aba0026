/*
 * Draws the states that company sections share and leaves the content to a render function. While
 * nothing has been read it shows placeholders; afterwards messages stand above the content, which
 * is rendered whenever there is data, even in a failed phase. It can also tell a parent when a
 * save begins and ends.
 */
import { type ReactNode, useEffect } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { SectionState } from './useCompanySection.ts';

export interface SectionTexts {
  loading: string;
  refresh: string;
  /** Heads every failure; the following three say more. */
  unavailable?: string;
  error?: string;
  conflict?: string;
  uncertain: string;
}

export interface SavingReport {
  onSavingChange?(saving: boolean): void;
}

interface SectionFrameProps<Data> extends SavingReport {
  section: Pick<
    SectionState<Data, never>,
    'phase' | 'data' | 'saving' | 'refreshing' | 'error' | 'refresh'
  >;
  texts: SectionTexts;
  /** Stands beside the button that reads again. Without it there is no such row. */
  toolbar?: ReactNode;
  children(data: Data): ReactNode;
}

/** A section's states. A failure stands above what was read, so that an open form stays in sight. */
export function SectionFrame<Data>({
  section,
  texts,
  toolbar,
  onSavingChange,
  children,
}: SectionFrameProps<Data>) {
  const { phase, data, saving, refreshing, error, refresh } = section;
  const isOnline = useOnline();
  // Callers may pass a new `onSavingChange` at each render. Without a stable `report` the effect
  // would run again each time and send a false and a true in the middle of a save.
  const { report } = useStable({ report: (isSaving: boolean) => onSavingChange?.(isSaving) });
  useEffect(() => {
    if (!saving) return undefined;
    report(true);
    // The cleanup also runs on unmounting, so a parent that heard true hears false even if the
    // frame goes away during a save.
    return () => report(false);
  }, [saving, report]);

  if (phase === 'waiting' || phase === 'loading') {
    return (
      <Loading label={texts.loading} className="flex flex-col gap-3">
        <Skeleton className="h-9 w-40" />
        <Skeleton className="h-28" />
        <Skeleton className="h-28" />
      </Loading>
    );
  }
  // A conflict without its own text gives no reason at all; it does not fall back to
  // `texts.error`.
  const reason = phase === 'conflict' || phase === 'uncertain' ? texts[phase] : texts.error;
  // The offline text appears in one place at most: inside the failure box when the phase is not
  // ready, or in a box of its own when it is ready and no other error is shown. `data` is tested
  // apart from the phase, which keeps the content mounted under a failure.
  return (
    <div className="flex flex-col gap-4">
      {phase !== 'ready' && (
        <ErrorBox
          unasked={phase === 'error'}
          retryLabel={texts.refresh}
          busy={refreshing}
          onRetry={() => void refresh()}
        >
          <p className="font-semibold empty:hidden">{texts.unavailable}</p>
          {reason && <p>{reason}</p>}
          {!isOnline && <p>{offlineText}</p>}
        </ErrorBox>
      )}
      {phase === 'ready' && toolbar && (
        <div className="flex items-center justify-between gap-3">
          <div className="flex min-w-0 flex-wrap items-center gap-2">{toolbar}</div>
          <Button
            size="sm"
            variant="outline"
            icon={RetryIcon}
            busy={saving || refreshing}
            onClick={() => void refresh()}
          >
            {texts.refresh}
          </Button>
        </div>
      )}
      {error && <ErrorBox>{error}</ErrorBox>}
      {phase === 'ready' && !isOnline && !error && <ErrorBox unasked>{offlineText}</ErrorBox>}
      {data && children(data)}
    </div>
  );
}

/**
 * Keeps the order of the labels' keys and returns a bare array, to be placed straight inside a
 * select.
 */
export const Options = ({ labels }: { labels: Readonly<Record<string, string>> }) =>
  Object.entries(labels).map(([value, label]) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));
