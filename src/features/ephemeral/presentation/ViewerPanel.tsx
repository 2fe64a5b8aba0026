/*
 * Draws the layer around a playing story or Reel, with its round of controls, its waiting sign and
 * its failure message. `ViewerPanel` listens for keys on the whole document and passes on to
 * `onKey` those that belong to it. The other components keep no state and act only through the
 * handlers they are given.
 */
import { Dialog } from 'radix-ui';
import { type ComponentProps, useEffect, useEffectEvent, useRef } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { BusyIcon, type Icon, ImageFailedIcon, RetryIcon } from '#ui/icons.ts';
import { OverlayPanel } from '#ui/overlays/OverlayPanel.tsx';

interface ViewerPanelProps extends ComponentProps<typeof OverlayPanel> {
  label: string;
  onKey(event: KeyboardEvent): void;
}

/** The black layer in which stories and Reels play. */
export function ViewerPanel({ label, children, onKey, ...panel }: ViewerPanelProps) {
  const element = useRef<HTMLDivElement>(null);
  // An effect event sees the `onKey` of the latest render, although the listener below is attached
  // only once.
  const hear = useEffectEvent((event: KeyboardEvent) => {
    // The focus falls to the body when the button that held it is disabled or scrolled away.
    const isOurs =
      event.target === document.body || element.current?.contains(event.target as Node);
    // A key that a control inside has already handled must not also steer the viewer.
    if (isOurs && !event.defaultPrevented) onKey(event);
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => hear(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, []);

  return (
    <OverlayPanel
      {...panel}
      ref={element}
      aria-describedby={undefined}
      data-swipe-ignore
      className="ql-ephemeral-viewer dark"
      onOpenAutoFocus={(event) => {
        // Radix would focus the first control inside. The panel takes the focus itself, so keys
        // arrive from within it and no button starts out focused.
        event.preventDefault();
        (event.target as HTMLElement).focus();
      }}
      // React hands a portal's events on to the card that opened it.
      onClick={(event) => event.stopPropagation()}
    >
      <Dialog.Title className="sr-only">{label}</Dialog.Title>
      {children}
    </OverlayPanel>
  );
}

interface ViewerButtonProps extends ComponentProps<'button'> {
  icon: Icon;
  label: string;
}

/** Stays readable over any picture. */
export function ViewerButton({ icon: Icon, label, className, ...button }: ViewerButtonProps) {
  // The caller's attributes come after `type` and `aria-label` and can replace them, while
  // `className` is added to the control's own classes.
  return (
    <button
      type="button"
      aria-label={label}
      {...button}
      className={cx('ql-press ql-ephemeral-control', className)}
    >
      <Icon />
    </button>
  );
}

/**
 * Lets presses through, so the viewer can still be used while the media loads.
 */
export function MediaWaiting() {
  return (
    <div role="status" className="pointer-events-none absolute inset-0 grid place-items-center">
      <span className="sr-only">Caricamento…</span>
      <BusyIcon className="size-8 animate-spin opacity-80" />
    </div>
  );
}

interface MediaFailureProps {
  /** There is nothing left to try again for. */
  isGone?: boolean;
  onRetry(): void;
}

/**
 * Being offline takes precedence over either text, but `isGone` hides the button even then. The
 * layer lets presses through, so the button has to turn pointer events on again for itself. It
 * also stops the press from rising, so that handlers around it do not take the retry for a gesture
 * of their own.
 */
export function MediaFailure({ isGone = false, onRetry }: MediaFailureProps) {
  const text = isGone ? 'Questo contenuto non è più disponibile.' : 'Contenuto non disponibile.';
  return (
    <div
      role="alert"
      className="pointer-events-none absolute inset-0 flex flex-col items-center justify-center gap-3 bg-black/60 px-10 text-center"
    >
      <ImageFailedIcon className="size-8" />
      <p className="font-semibold">{navigator.onLine ? text : offlineText}</p>
      {!isGone && (
        <Button
          icon={RetryIcon}
          className="pointer-events-auto text-text"
          onPointerDown={(event) => event.stopPropagation()}
          onClick={onRetry}
        >
          Riprova
        </Button>
      )}
    </div>
  );
}
