/*
 * Clips a name to one line until its button is pressed, after which it wraps and stays so while
 * mounted. The button is rendered `hidden` and no state here shows it: that is left to
 * `offerRest`, which gets the name's element as its ref.
 */
import { useState } from 'react';
import { offerRest } from '#core/page/offerRest.ts';
import { cx } from '#ui/cx.ts';

/** The name on one line. Where that cuts it, the dots show the rest. */
export function HeroName({ name }: { name: string | null | undefined }) {
  const [isWhole, setWhole] = useState(false);
  return (
    <div className="flex text-xl font-bold sm:text-2xl">
      <h1
        className={cx('min-w-0', isWhole ? 'wrap-break-word' : 'max-h-lh overflow-clip break-all')}
      >
        <span ref={isWhole ? undefined : offerRest} className="block">
          {name}
        </span>
      </h1>
      {!isWhole && (
        <button
          type="button"
          hidden
          aria-label="Mostra il nome intero"
          onClick={() => setWhole(true)}
          className="ql-reach shrink-0 rounded-sm"
        >
          …
        </button>
      )}
    </div>
  );
}
