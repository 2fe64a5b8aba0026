/*
 * Renders an image beside a canvas and, while motion is welcome, plays one drawing on that canvas.
 * An effect fetches the drawing code and the image at the same time and starts once both are
 * there. Failed loading, the timeout, a hidden page and completion all meet in finish, which
 * cleans up through end and then calls onComplete, at most once per run of the effect.
 */
import { useEffect, useRef, useState } from 'react';
import { endWithMotion, isMotionWelcome } from '#core/page/motion.ts';
import mark from '#ui/images/quillorant-flusso.png?no-inline';

const slowestImage = 1200;

interface StartupIntroProps {
  animate?: boolean;
  onComplete?(): void;
}

/** The mark, still or drawing itself once. Whatever stands in the way ends the drawing early. */
export function StartupIntro({ animate = true, onComplete }: StartupIntroProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [playing, setPlaying] = useState(false);

  useEffect(() => {
    if (!animate) return;
    const scope = new AbortController();
    const { signal } = scope;
    let stopDrawing = () => {};
    const end = () => {
      scope.abort();
      clearTimeout(patience);
      stopDrawing();
      setPlaying(false);
    };
    const finish = () => {
      if (signal.aborted) return;
      end();
      onComplete?.();
    };
    // Bounds the wait for image and code together at 1200 ms. It is cleared when the drawing
    // starts, so it cannot cut one short.
    const patience = setTimeout(finish, slowestImage);
    if (!isMotionWelcome()) {
      finish();
      return;
    }
    signal.addEventListener('abort', endWithMotion(finish));
    window.addEventListener('pagehide', finish, { signal });

    const animation = import('./startupAnimation.ts');
    const image = new Image();
    image.addEventListener('error', finish, { signal });
    image.addEventListener(
      'load',
      () => {
        animation.then(({ playStartupAnimation }) => {
          // The code can arrive after the timeout or an unmount. By then end has already run, so
          // nothing would stop a drawing begun here.
          if (signal.aborted) return;
          clearTimeout(patience);
          setPlaying(true);
          stopDrawing = playStartupAnimation(canvas.current!, image, { onComplete: finish });
        }, finish);
      },
      { signal },
    );
    image.src = mark;
    // Cleanup is end rather than finish, so unmounting does not report completion.
    return end;
  }, [animate, onComplete]);

  return (
    <div aria-hidden="true" className="quillorant-intro">
      <div className={`quillorant-intro__mark ${playing ? 'quillorant-intro__mark--playing' : ''}`}>
        <img alt="" className="quillorant-intro__static" decoding="async" src={mark} />
        <canvas ref={canvas} className="quillorant-intro__canvas" width={600} height={600} />
      </div>
    </div>
  );
}
