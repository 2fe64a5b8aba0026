import { useEffect, useReducer, useState, useSyncExternalStore } from 'react';
import { onWindowEvent } from './windowEvents.ts';

/** The part of the window that the on-screen keyboard leaves free, in CSS pixels. */
export interface ViewportMeasure {
  height: number;
  width: number;
  offsetTop: number;
  /** How much of the layout lies below the visible area. */
  keyboardInset: number;
  keyboardOpen: boolean;
  layoutHeight?: number;
}

const withoutWindow: ViewportMeasure = Object.freeze({
  height: 760,
  width: 390,
  offsetTop: 0,
  keyboardInset: 0,
  keyboardOpen: false,
});

/** Less than this is a toolbar of the browser. */
const smallestKeyboard = 120;
/** More than this is a rotation or a resized window. */
const widthTolerance = 40;

export function readComposerViewport(rememberedHeight = 0): ViewportMeasure {
  if (typeof window === 'undefined') return withoutWindow;
  const visual = window.visualViewport;
  const height = visual?.height || window.innerHeight;
  const width = visual?.width || window.innerWidth;
  const offsetTop = visual?.offsetTop || 0;
  const layoutHeight = Math.max(rememberedHeight, window.innerHeight, height + offsetTop);
  const keyboardInset = Math.max(0, layoutHeight - height - offsetTop);
  const keyboardOpen = keyboardInset > smallestKeyboard;
  return { height, width, offsetTop, keyboardInset, keyboardOpen, layoutHeight };
}

/** Remembers the tallest layout at this width, because some keyboards shrink the window itself. */
function createViewportMeter(): () => ViewportMeasure {
  if (typeof window === 'undefined') return () => withoutWindow;
  let layoutHeight = window.innerHeight;
  let lastWidth = window.innerWidth;
  return () => {
    const { width } = readComposerViewport();
    const isRotated = Math.abs(width - lastWidth) > widthTolerance;
    const measure = readComposerViewport(isRotated ? 0 : layoutHeight);
    lastWidth = width;
    layoutHeight = measure.layoutHeight!;
    return measure;
  };
}

/**
 * For an editor that fills the screen: its top is `offsetTop`, its height `height`. Inactive, it still
 * measures at every render, but causes none.
 */
export function useComposerViewport(active = true): ViewportMeasure {
  const [measure] = useState(createViewportMeter);
  const [, renderAgain] = useReducer((turn: number) => turn + 1, 0);
  useEffect(() => {
    if (!active) return;
    const visual = window.visualViewport;
    visual?.addEventListener('resize', renderAgain);
    visual?.addEventListener('scroll', renderAgain);
    window.addEventListener('resize', renderAgain);
    // The keyboard may have moved between the render and this effect.
    renderAgain();
    return () => {
      visual?.removeEventListener('resize', renderAgain);
      visual?.removeEventListener('scroll', renderAgain);
      window.removeEventListener('resize', renderAgain);
    };
  }, [active]);
  return measure();
}

/** The phone's shell publishes it, since its keyboard may leave the visual viewport as it is. */
export function nativeKeyboardHeight(): number {
  const root = document.documentElement;
  if (root.dataset.nativeKeyboardOpen !== 'true') return 0;
  const height = getComputedStyle(root).getPropertyValue('--quillorant-keyboard-height');
  return Math.max(0, Number.parseFloat(height) || 0);
}

const onNativeKeyboard = (listener: () => void) =>
  onWindowEvent('vesk:native-keyboard-change', listener);

export const useNativeKeyboardHeight = () =>
  useSyncExternalStore(onNativeKeyboard, nativeKeyboardHeight);
