/*
 * Scrolls a focused composer field into the free space between the header and the keyboard, and
 * limits the height of its suggestions to what is left there. Focus on an editable element starts
 * the effect, which adjusts at once and then at most once a frame when the keyboard attribute or
 * an observed size changes. Each fit measures the band, sets the menu's limit, and only then works
 * out the scroll, since the limit can change the field's height. The effect's cleanup takes the
 * limit and the reserve back.
 */
import { type FocusEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { editableSelector } from './editable.ts';
import { createFrameTask } from './frameTask.ts';
import { nativeKeyboardHeight, useComposerViewport, type ViewportMeasure } from './viewport.ts';
import { isDocumentVisible } from './windowEvents.ts';

interface KeyboardFitOptions {
  /** The field lies in a dialog that is itself sized by `useComposerViewport`. */
  viewportBound?: boolean;
  enabled: boolean;
  canEdit(): boolean;
}

const menuHeightProperty = '--ql-composer-menu-max';
const menuSelector = '[data-composer-mention-menu], [data-composer-place-results]';
const menuHeight = { min: 44, max: 160 };

/**
 * An empty length or a word such as `auto` parses to NaN, which counts as 0 here so that the sums
 * stay numbers.
 */
const pixels = (length: string) => Number.parseFloat(length) || 0;
const regionOf = (field: HTMLElement) => field.closest('[data-composer-scroll-region]');

function isBeingTypedIn(field: HTMLElement): boolean {
  const isHidden = field.closest('[hidden], [inert], [aria-hidden="true"]') !== null;
  return isDocumentVisible() && !isHidden && field.contains(document.activeElement);
}

function scrollerOf(field: HTMLElement): Element | null {
  for (let box = field.parentElement; box; box = box.parentElement) {
    const scrolls = /^(?:auto|scroll|overlay)$/.test(getComputedStyle(box).overflowY);
    // A box whose content fits cannot scroll, whatever its style allows, so the search goes on
    // outwards.
    if (scrolls && box.scrollHeight > box.clientHeight) return box;
  }
  return document.scrollingElement;
}

/** Between the header, or the top of the dialog's scrolling region, and the keyboard. */
function freeBand(field: HTMLElement, viewport: ViewportMeasure, viewportBound: boolean) {
  const keyboard = nativeKeyboardHeight();
  const scrolled = viewportBound ? regionOf(field) : null;
  const region = scrolled?.getBoundingClientRect();
  // The shell's keyboard lifts the dialog's toolbar over the fields.
  const toolbar = scrolled?.parentElement?.querySelector('[data-composer-toolbar]');
  const header = viewportBound ? null : document.querySelector('header.fixed');
  const top = Math.max(
    viewport.offsetTop,
    region?.top ?? 0,
    header?.getBoundingClientRect().bottom ?? 0,
  );
  // Infinity keeps a limit that does not apply out of the minimum. With a viewport from 0 to 800,
  // a window of 800, a keyboard of 300 and a toolbar of 50, the bottom is 800 - 300 - 50 = 450.
  const bottom = Math.min(
    viewport.offsetTop + viewport.height,
    keyboard
      ? window.innerHeight - keyboard - (toolbar?.clientHeight ?? 0)
      : Number.POSITIVE_INFINITY,
    region?.bottom ?? Number.POSITIVE_INFINITY,
  );
  const { scrollMarginTop, scrollMarginBottom } = getComputedStyle(field);
  return { top: top + pixels(scrollMarginTop), bottom: bottom - pixels(scrollMarginBottom) };
}

function fitInto(
  band: { top: number; bottom: number },
  field: HTMLElement,
  reserve: HTMLElement | null,
): void {
  const room = band.bottom - band.top;
  if (room <= 0) return;
  const menu = field.querySelector(menuSelector)?.getBoundingClientRect().height ?? 0;
  // The menu's present height is left out, or each limit would depend on the one before. With a
  // room of 250 and a field of 300 that includes a menu of 120, 250 - 180 leaves 70.
  const left = room - (field.getBoundingClientRect().height - menu);
  const limit = Math.max(menuHeight.min, Math.min(menuHeight.max, left));
  field.style.setProperty(menuHeightProperty, `${limit}px`);

  const whole = field.getBoundingClientRect();
  // A field taller than the room cannot be shown whole, so the focused element is followed
  // instead. It exists, because `isBeingTypedIn` has found it inside the field.
  const target = whole.height <= room ? whole : document.activeElement!.getBoundingClientRect();
  // Positive scrolls down, negative up. In a band from 100 to 450, a target from 400 to 500 gives
  // 50, and one from 80 to 200 gives -20.
  const shift =
    target.bottom > band.bottom ? target.bottom - band.bottom : Math.min(0, target.top - band.top);
  const scroller = scrollerOf(field);
  if (Math.abs(shift) < 1 || !scroller) return;
  // What the scroller cannot give: a shift of 50 with 30 left to scroll misses 20. The reserve has
  // to grow by that before `scrollTop` changes, because the browser clamps it to the present
  // content.
  const missing = shift - (scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop);
  if (reserve && shift > 0 && missing > 0) {
    reserve.style.height = `${pixels(reserve.style.height) + missing}px`;
  }
  scroller.scrollTop += shift;
}

function reset(field: HTMLElement, reserve: HTMLElement | null): void {
  if (reserve) reserve.style.height = '0px';
  field.style.removeProperty(menuHeightProperty);
}

/**
 * Keeps the focused input and its list of suggestions above the keyboard. `fieldRef` and both
 * handlers go on the element around them, `reserveRef` on an empty block at the end of the scrolling
 * content, which grows when the content is too short to scroll far enough.
 */
export function useComposerKeyboardFit(options: KeyboardFitOptions) {
  const { viewportBound = false, enabled, canEdit } = options;
  const fieldRef = useRef<HTMLDivElement>(null);
  const reserveRef = useRef<HTMLDivElement>(null);
  const [isFocused, setIsFocused] = useState(false);
  const isFitting = isFocused && enabled;
  const viewport = useComposerViewport(isFitting && !viewportBound);
  const { height, width, keyboardOpen } = viewport;

  // As an effect event it reads the latest `enabled`, `canEdit` and viewport, without making the
  // effect start again for each new callback.
  const adjust = useEffectEvent((field: HTMLElement) => {
    if (!enabled || canEdit() !== true || !isBeingTypedIn(field)) return;
    if (!keyboardOpen && !nativeKeyboardHeight()) reset(field, reserveRef.current);
    else fitInto(freeBand(field, viewport, viewportBound), field, reserveRef.current);
  });

  useEffect(() => {
    const field = fieldRef.current;
    const reserve = reserveRef.current;
    if (!isFitting || !field) return;
    const frame = createFrameTask(() => adjust(field));
    const keyboard = new MutationObserver(frame.schedule);
    keyboard.observe(document.documentElement, { attributeFilter: ['data-native-keyboard-open'] });
    const sizes = new ResizeObserver(frame.schedule);
    sizes.observe(field);
    const region = viewportBound && regionOf(field);
    if (region) sizes.observe(region);
    adjust(field);
    return () => {
      frame.cancel();
      keyboard.disconnect();
      sizes.disconnect();
      reset(field, reserve);
    };
    // Another size starts from a reset field.
    // oxlint-disable-next-line react/exhaustive-effect-dependencies
  }, [isFitting, viewportBound, height, width, keyboardOpen]);

  return {
    fieldRef,
    reserveRef,
    onFocusCapture({ target }: FocusEvent) {
      if (target.matches(editableSelector)) setIsFocused(true);
    },
    onBlurCapture({ currentTarget, relatedTarget }: FocusEvent) {
      // Focus that moves between elements of the same field keeps the fit. A null `relatedTarget`
      // is not contained, so it ends it.
      if (!currentTarget.contains(relatedTarget)) setIsFocused(false);
    },
  };
}
