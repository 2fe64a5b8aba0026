import type { RefCallback } from 'react';
import { useForParts } from '#core/hooks/useForParts.ts';
import { createStaggeredReveal, type RevealOptions } from './staggeredReveal.controller.ts';

interface Held {
  revealed: WeakSet<Element>;
  attach: RefCallback<Element>;
}

const usual: RevealOptions = {};

/**
 * For the `ref` of a page or card whose blocks fade in when they are first shown, and again for new
 * blocks whenever `key` changes. Keep `options` the same object from render to render.
 */
export function useStaggeredReveal(
  key: unknown,
  options: RevealOptions = usual,
): RefCallback<Element> {
  const { attach } = useForParts([key, options], (last?: Held): Held => {
    const revealed = last?.revealed ?? new WeakSet();
    return {
      revealed,
      attach(root) {
        if (!root) return;
        const blocks = createStaggeredReveal(root, options, revealed);
        blocks.reveal();
        return blocks.dispose;
      },
    };
  });
  return attach;
}
