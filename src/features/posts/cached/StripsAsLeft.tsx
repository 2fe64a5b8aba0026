import { type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { ActiveContext } from '#core/identity/scope.ts';
import { areMediaReady, watchPresentation } from '#core/page/readiness.ts';
import { cx } from '#ui/cx.ts';
import { homeFrameAt, type HomeSnapshot } from '#storage/snapshots/home.records.ts';
import { savedStartOf, startPage } from '#storage/presentation/startPage.ts';
import { useStartCopy } from '#storage/presentation/useStartCopy.ts';
import { CachedStrips } from './CachedStrips.tsx';
import { PicturesAsLeft } from './useLookAsLeft.ts';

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
  const copy = savedStartOf(accountId, scope);
  const saved = isOver ? null : copy;
  const page = saved?.page as HomeSnapshot | undefined;
  const frame = page?.kind === 'home' && homeFrameAt(page.frame);
  const isAwaited = !isOver && !isRead && !frame;
  const hasCopy = useEffectEvent(() => Boolean(frame));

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
      if (!areListed(strips)) return;
      // A copy that is not there by now comes too late to be drawn. To look for pictures, the browser
      // lays the whole page out: that is asked last.
      if (!isPatient || !hasCopy() || areMediaReady(strips)) end();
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
          isAwaited && 'pointer-events-none *:opacity-0',
        )}
      >
        <PicturesAsLeft value={copy?.images ?? null}>{children}</PicturesAsLeft>
      </div>
      {frame && (
        <div className="relative bg-page">
          <WithPictures>
            <CachedStrips frame={frame} images={saved!.images} />
          </WithPictures>
        </div>
      )}
    </div>
  );
}

/** The copy is seen once its pictures can be drawn: for some frames there would be black boxes. */
function WithPictures({ children }: { children: ReactNode }) {
  const strips = useRef<HTMLDivElement>(null);
  const [isDrawn, setDrawn] = useState(false);
  useLayoutEffect(() => {
    const pictures = [...strips.current!.querySelectorAll('img')];
    const draw = () => setDrawn(true);
    if (pictures.every(({ complete }) => complete)) draw();
    else void Promise.allSettled(pictures.map((picture) => picture.decode())).then(draw);
  }, []);
  return (
    <div
      ref={strips}
      inert
      data-cached-strips
      className={cx('flex flex-col gap-6', !isDrawn && 'opacity-0')}
    >
      {children}
    </div>
  );
}
