/*
 * Edits one text overlay in a dialog over the stage, with a textarea that sends each change to the
 * parent. All ways out go through confirm: the button, Escape, a press on the empty area, the
 * layer, the loss of the keyboard and some blurs. The time of the last touch separates a wish to
 * leave from the side effects of a tap, so the keyboard, blur and background paths ask isAtRest
 * first. Timers delay the keyboard and blur decisions until focus and viewport have settled.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { focusOwner } from '#core/page/focus.ts';
import { useComposerViewport, useNativeKeyboardHeight } from '#core/page/viewport.ts';
import { storyTextLook } from '#features/ephemeral/presentation/storyText.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { useTextLimit } from '#ui/forms/FieldLine.tsx';
import { vibrate } from '#ui/haptics.ts';
import { useLayer } from '#ui/overlays/layers.ts';
import type { OverlayChange, TextOverlay } from './overlays.records.ts';
import { TextEditorToolbar } from './TextEditorToolbar.tsx';
import { TextSizeSlider } from './TextSizeSlider.tsx';
import type { TextLayout } from './textStyles.records.ts';

interface StoryTextEditorProps {
  text: TextOverlay;
  /** Every keystroke goes into the story at once, so a draft saved meanwhile has it. */
  onChange(change: OverlayChange): void;
  onConfirm(): void;
}

const placeholder = 'Scrivi qualcosa...';
const longestText = 2000;
/** What follows a touch this closely belongs to it, and is no wish to leave. */
const afterTouchMs = 650;
/**
 * How long the keyboard must stay closed before that counts as leaving.
 */
const keyboardGoneMs = 480;
const refocusMs = 150;

/** There is no way to cancel: whatever leaves the editor confirms. */
export function StoryTextEditor({ text, onChange, onConfirm }: StoryTextEditorProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  // The field sinceOpening turns true at the first touch on the field or tools and stays so;
  // opening the editor sets only the time.
  const touched = useRef({ at: 0, sinceOpening: false });
  const blurCheck = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [layout, setLayout] = useState<TextLayout | null>(null);
  const viewport = useComposerViewport();
  const { offsetTop } = viewport;
  const nativeKeyboard = useNativeKeyboardHeight();
  const keyboardOpen = viewport.keyboardOpen || nativeKeyboard > 0;
  // Takes the smaller of two measures, as a keyboard may shrink the viewport or only report its
  // height. With a window of 800, an unchanged viewport of 800, a native keyboard of 300 and no
  // offset, the result is 500.
  const height = Math.min(viewport.height, window.innerHeight - nativeKeyboard - offsetTop);
  // With a mouse the tools show even when no on-screen keyboard is open.
  const hasTools = keyboardOpen || matchMedia('(pointer: fine)').matches;

  const focus = () => field.current?.focus({ preventScroll: true });
  const isAtRest = () => performance.now() - touched.current.at >= afterTouchMs;
  const touch = () => (touched.current = { at: performance.now(), sinceOpening: true });
  // The chosen layout is spread last, so where it and the change name the same property the layout
  // wins. Without a layout nothing is added.
  const restyle = (change: OverlayChange) => onChange({ ...change, ...layout?.style });
  const limit = useTextLimit(text.content, longestText);
  function confirm(): void {
    // A text over the limit cannot be confirmed by any route; the focus goes back to the field so
    // that it can be shortened.
    if (limit.isTooLong) return focus();
    vibrate('confirm');
    onConfirm();
  }
  useLayer(true, confirm);

  // Phones open the keyboard only for a focus within the press that opened the editor.
  useLayoutEffect(() => {
    const element = field.current!;
    // Opening counts as a touch, so the tap that opened the editor cannot also close it within the
    // next 650 ms.
    touched.current.at = performance.now();
    element.focus({ preventScroll: true });
    // Puts the caret behind the existing text.
    element.setSelectionRange(element.value.length, element.value.length);
    // A blur check still pending at unmount would otherwise confirm a second time.
    return () => clearTimeout(blurCheck.current);
  }, []);

  // Read during the first render, before the layout effect moves the focus into the field.
  const [opener] = useState(() => focusOwner() as HTMLElement | null);
  /** Only after a key: for everybody else the button would merely get a frame. */
  const returnsFocus = useRef(false);
  useEffect(
    () => () => {
      if (returnsFocus.current) opener?.focus();
    },
    [opener],
  );

  const hadKeyboard = useRef(false);
  // An effect event sees the latest text and callbacks, while the effect below restarts only when
  // keyboardOpen changes. Rest is judged when the timer fires, not when the keyboard went.
  const onKeyboardGone = useEffectEvent(() => isAtRest() && confirm());
  useEffect(() => {
    hadKeyboard.current ||= keyboardOpen;
    // A keyboard that has never been open cannot have gone, so the first render and hardware
    // keyboards do not confirm here.
    if (keyboardOpen || !hadKeyboard.current) return undefined;
    const timer = setTimeout(onKeyboardGone, keyboardGoneMs);
    // A keyboard that reopens within the delay cancels the confirmation.
    return () => clearTimeout(timer);
  }, [keyboardOpen]);

  function onBlur(): void {
    clearTimeout(blurCheck.current);
    // The delay lets the browser settle the new focus, which is not yet in document.activeElement
    // during the blur.
    blurCheck.current = setTimeout(() => {
      // Focus on a tool or the button inside the dialog is no departure.
      if (field.current?.closest('[role=dialog]')?.contains(document.activeElement)) return;
      // Confirms only if nothing here was touched since opening and 650 ms have passed. After any
      // touch a blur brings the focus back instead.
      if (isAtRest() && !touched.current.sinceOpening) confirm();
      else focus();
    }, refocusMs);
  }

  const look = storyTextLook(text);
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions
    <div
      role="dialog"
      aria-label="Testo della story"
      className="absolute inset-0 bg-black/70"
      onKeyDown={({ key }) => {
        if (key !== 'Escape') return;
        // Set before confirm, because the cleanup that reads it runs when the parent removes the
        // editor.
        returnsFocus.current = true;
        confirm();
      }}
      // A press that took the focus from the field would close the keyboard.
      onMouseDown={(event) => event.target !== field.current && event.preventDefault()}
    >
      <div className="absolute inset-x-0 flex flex-col" style={{ top: offsetTop, height }}>
        <div
          role="presentation"
          className={cx(
            'ql-safe-top mt-14.5 flex min-h-0 grow touch-none items-center justify-center',
            // A wide text makes way for the size slider; a short one stays in the middle.
            hasTools && 'before:flex-1 after:min-w-11 after:flex-1',
          )}
          onClick={(event) => event.target === event.currentTarget && isAtRest() && confirm()}
        >
          <div
            {...look}
            className={cx(look.className, 'ql-creator-field')}
            style={{ ...look.style, fontSize: look.style.fontSize * text.scale }}
          >
            <span aria-hidden className="invisible">
              {text.content || placeholder}
              {'\u200b'}
            </span>
            <textarea
              ref={field}
              id="text-editor-ghost"
              aria-label="Testo"
              rows={1}
              {...limit.control}
              autoCapitalize="sentences"
              autoComplete="off"
              enterKeyHint="done"
              placeholder={placeholder}
              value={text.content}
              onChange={({ target }) => onChange({ content: target.value })}
              onPointerDown={touch}
              onBlur={onBlur}
            />
          </div>
        </div>
        {limit.line && <div className="mx-4 rounded-md bg-surface px-3 py-2">{limit.line}</div>}
        {hasTools && (
          <div data-text-toolbar-zone className="pt-3.5 pb-2.5" onPointerDownCapture={touch}>
            <TextEditorToolbar
              {...{ text, layout }}
              onChange={restyle}
              onLayout={(chosen) => {
                setLayout(chosen);
                // The style is passed on directly, as the layout just set is not visible to
                // restyle until the next render.
                onChange(chosen.style);
              }}
            />
            <TextSizeSlider value={text.size} onChange={(size) => restyle({ size })} />
          </div>
        )}
        <div className="ql-creator-top justify-end">
          <Button
            variant="filled"
            className="pointer-events-auto"
            disabled={limit.isTooLong}
            onClick={confirm}
          >
            Fine
          </Button>
        </div>
      </div>
    </div>
  );
}
