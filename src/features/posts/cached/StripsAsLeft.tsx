import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { ActiveContext } from '#core/identity/scope.ts';
import { areMediaReady, watchPresentation } from '#core/page/readiness.ts';
import { cx } from '#ui/cx.ts';
import { homeFrameAt, type HomeSnapshot } from '#storage/snapshots/home.records.ts';
import { savedStartOf, startPage } from '#storage/presentation/startPage.ts';
import { useStartCopy } from '#storage/presentation/useStartCopy.ts';
import { CachedStrips } from './CachedStrips.tsx';

interface StripsAsLeftProps {
  accountId: string;
  scope: ActiveContext;
  /** The live strips. */
  children: ReactNode;
}

/** Whoever waits longer for a picture may use the strips without it. */
const patienceMs = 4000;
const areListed = (strips: Element) => !strips.querySelector('[aria-busy=true]');

/** Only the first Home of a page begins where the last visit ended. */
let isStartOver = false;

/**
 * Until the live strips have their pictures, those of the last visit lie over them: what was there would
 * become grey for a moment.
 */
export function StripsAsLeft({ accountId, scope, children }: StripsAsLeftProps) {
  const live = useRef<HTMLDivElement>(null);
  const [isOver, setOver] = useState(() => isStartOver || !startPage()?.cold);
  const [isRead, setRead] = useState(false);
  useStartCopy();
  const saved = isOver ? null : savedStartOf(accountId, scope);
  const page = saved?.page as HomeSnapshot | undefined;
  const frame = page?.kind === 'home' && homeFrameAt(page.frame);
  const isAwaited = !isOver && !isRead && !frame;

  useLayoutEffect(() => {
    if (isOver) return;
    const end = () => {
      isStartOver = true;
      setOver(true);
    };
    void startPage()!
      .cold!.start()
      .then(() => setRead(true));
    let isPatient = true;
    const look = () => {
      const strips = live.current!;
      // The list is asked first: to look for pictures, the browser lays the whole page out.
      if (areListed(strips) && (!isPatient || areMediaReady(strips))) end();
    };
    const timer = setTimeout(() => {
      isPatient = false;
      look();
    }, patienceMs);
    const stop = watchPresentation(look);
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [isOver]);

  return (
    <div className={frame ? 'relative isolate flex flex-col gap-6' : 'contents'}>
      <div
        ref={live}
        className={cx(
          frame ? 'absolute inset-0 flex flex-col gap-6 overflow-hidden' : 'contents',
          isAwaited && '*:opacity-0',
        )}
      >
        {children}
      </div>
      {frame && (
        <div className="relative bg-page">
          <div inert data-cached-strips className="flex flex-col gap-6">
            <CachedStrips frame={frame} images={saved!.images} />
          </div>
        </div>
      )}
    </div>
  );
}
