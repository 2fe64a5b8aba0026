/*
 * Sends the story as soon as it opens and shows how that goes. The status moves from processing to
 * success or error, and a retry takes it back to processing. Three refs stand beside it because
 * asynchronous code must read them at once: the lock against sending twice, the mark that success
 * was announced, and the outcome itself. Each step also asks whether the dialog is still shown,
 * since the request outlives it: a late success is announced by toast, and a late failure is
 * handed to the parent with a way to try again.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { errorCode } from '#core/data/errors.ts';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import { Button } from '#ui/commands/Button.tsx';
import { PercentBar } from '#ui/figures/PercentBar.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { holdWhileSending } from '../entry/holdWhileSending.controller.ts';
import { useRepeatOnReturn } from '../entry/useRepeatOnReturn.ts';
import { PublishPreview, PublishProgressRing, type PublishStatus } from './PublishParts.tsx';
import type { StoryMedia } from './story.records.ts';
import { type PublishOutcome, tellOutcome } from './storySaving.controller.ts';

interface StoryPublishDialogProps {
  media: StoryMedia;
  filterId: string;
  /** The page is in sight, and its requests are let through. */
  isHere: boolean;
  /** The same request at every call, so that a lost reply makes no second story. */
  publish(): Promise<PublishOutcome>;
  /** After a failure: the story may be public all the same. */
  isInDoubt(): boolean;
  onSuccess(): Promise<void>;
  onPublishedClose(): void;
  /** It failed behind another page, to which the browser's way back leads all the same. */
  onLeft(retry: () => Promise<void>): void;
  /** Back to the editor, after a failure. */
  onClose(): void;
}

/**
 * 'unknown' is no status of its own: it is picked at rendering, for an error after which the story
 * may still be public. Each entry holds the title, the subtitle and the label of the bar, in this
 * order.
 */
const publishStageTexts = {
  processing: ['Pubblicazione', 'La storia sta per essere pubblicata', 'Finalizzazione'],
  success: ['Storia pubblicata', 'Aggiorniamo il tuo profilo e il feed', 'Completata'],
  error: ['Pubblicazione non riuscita', 'Puoi riprovare senza perdere la storia', 'Errore'],
  unknown: [
    'Pubblicazione non confermata',
    'Forse la storia è già pubblica. Riprova: non ne nasce una seconda.',
    'Esito da verificare',
  ],
} as const;

const successShownMs = 520;

function failureText(failure: unknown): string {
  if (errorCode(failure) === 'INVALID_EPHEMERAL_PRESENTATION') {
    return 'La storia contiene troppo testo: chiudi e accorcialo.';
  }
  // Anything can be thrown, so a null, a value without a message and an empty message all end in
  // the general text.
  return (failure as Partial<Error> | null)?.message || 'Errore durante la pubblicazione';
}

/** Publishes as it appears, and cannot be left before the outcome. */
export function StoryPublishDialog({ media, filterId, ...props }: StoryPublishDialogProps) {
  const [status, setStatus] = useState<PublishStatus>('processing');
  const [error, setError] = useState('');
  const isLocked = useRef(false);
  const hasReported = useRef(false);
  const outcome = useRef<PublishOutcome>('published');
  const isShown = useIsShown();
  const isCutShort = useRepeatOnReturn(props.isHere, publish);

  async function send(): Promise<void> {
    // The hold begins together with the request, and the function it returns ends it on success
    // and failure alike.
    outcome.current = await props.publish().finally(holdWhileSending());
    if (isShown.current) setStatus('success');
    else reportSuccess();
  }
  function publish(): void {
    // After a success the lock is never opened again, so a later call cannot publish once more.
    // Only a failure releases it.
    if (isLocked.current) return;
    isLocked.current = true;
    send().catch((failure: unknown) => {
      isLocked.current = false;
      // The parent gets `send` itself, not `publish`: a rejection then reaches whoever retries,
      // where `publish` would catch it.
      if (!isShown.current) return props.onLeft(send);
      // The request failed because the page was out of sight. The status stays at processing, and
      // no error is shown for a request that is repeated on return.
      if (isCutShort()) return;
      setError(failureText(failure));
      setStatus('error');
    });
  }
  // The old error text may stay in its state, as it is rendered only under the error status.
  function retry(): void {
    setStatus('processing');
    publish();
  }
  function reportSuccess(): void {
    // Up to two paths lead here, the timer and the close button; the second one finds the mark set
    // and does nothing.
    if (hasReported.current) return;
    hasReported.current = true;
    toast.success('Storia pubblicata');
    if (outcome.current !== 'published') tellOutcome(outcome.current);
    void props.onSuccess();
  }
  // Does nothing while processing, which is what holds the dialog open. After a success it does
  // not wait for the timer: a click after 200 ms announces the story at once and leaves.
  function close(): void {
    if (status === 'error') props.onClose();
    if (status !== 'success') return;
    reportSuccess();
    props.onPublishedClose();
  }

  const start = useEffectEvent(publish);
  useEffect(() => start(), []);
  const finish = useEffectEvent(reportSuccess);
  useEffect(() => {
    // Leaves the finished ring on screen for 520 ms before the parent goes on. If the dialog
    // closes earlier the cleanup stops the timer.
    const timer = status === 'success' ? setTimeout(() => finish(), successShownMs) : undefined;
    return () => clearTimeout(timer);
  }, [status]);

  const [title, subtitle, step] =
    publishStageTexts[status === 'error' && props.isInDoubt() ? 'unknown' : status];
  // No real progress is measured: the ring and the bar stand at 20 while sending and after an
  // error, and jump to 100 on success.
  const percent = status === 'success' ? 100 : 20;
  // False while processing, so the dialog has no buttons until there is an outcome.
  const footer = status !== 'processing' && (
    <>
      <Button className="grow" onClick={close}>
        Chiudi
      </Button>
      {status === 'error' && (
        <Button data-retry className="grow" variant="filled" onClick={retry}>
          Riprova
        </Button>
      )}
    </>
  );
  return (
    <Dialog title={title} header={<div className="h-6" />} footer={footer} onClose={close}>
      <div className="flex items-center justify-center gap-6">
        <PublishPreview media={media} filterId={filterId} className="w-20" />
        <PublishProgressRing percent={percent} status={status} />
      </div>
      <div role="status" className="my-4 text-center">
        <p className="text-lg font-semibold">{title}</p>
        <p className="text-muted">{subtitle}</p>
      </div>
      <PercentBar
        label={step}
        value={percent}
        tone={status === 'error' ? 'red' : undefined}
        className="mb-2"
      />
      {status === 'error' && (
        <p role="alert" className="mt-3 rounded-md bg-red-tint p-3 text-red-ink">
          {error}
        </p>
      )}
    </Dialog>
  );
}
