/*
 * Sends a filled Reel through the creator and tracks the attempt as idle, uploading or success.
 * submitReel puts the video and fields in a ref, and publish runs send on that ref, so a repeat
 * sends the same File objects and not what the form holds by then. Errors pass through send
 * untouched; publish decides whether they leave the Reel behind, wait for a repeat or become a
 * toast.
 */
import { useRef, useState } from 'react';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { reelPublishErrorMessage } from '#features/ephemeral/adapter/creator.records.ts';
import type { ContentRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { holdWhileSending } from '../entry/holdWhileSending.controller.ts';
import { createLeftBehind } from '../entry/leftBehind.controller.ts';
import { useRepeatOnReturn } from '../entry/useRepeatOnReturn.ts';
import { reelDetails, type ReelFields } from './reelForm.records.ts';
import type { ReelVideo } from './reelVideo.records.ts';

export type PublishState = 'idle' | 'uploading_video' | 'success';

interface FilledReel {
  video: ReelVideo;
  fields: ReelFields;
}

/**
 * One fixed id lets a new attempt dismiss the failure toast of the last one.
 */
const failureToast = 'reel-publish';

export const leftReels = createLeftBehind<FilledReel>();

/**
 * After a failure the same files are sent again, by which the creator knows what has arrived. Whoever
 * has left meanwhile hears how it ended, and can still try again.
 */
export function useReelPublishing({ creator, mediaEnabled }: ContentRuntime) {
  const [state, setState] = useState<PublishState>('idle');
  const submitted = useRef<FilledReel>(null);
  const isCutShort = useRepeatOnReturn(mediaEnabled, () => void publish());
  const isShown = useIsShown();

  async function send(): Promise<void> {
    const letGo = holdWhileSending();
    const { video, fields } = submitted.current!;
    const { file, cover: thumbnailFile, duration } = video;
    try {
      const reel = { ...reelDetails(fields), file, thumbnailFile, duration };
      const { id, isEarlier } = await creator.publishReel(reel);
      setState('success');
      if (!isShown.current) toast.success('Reel pubblicato');
      if (isEarlier) toast('Il Reel era già stato pubblicato, con i dati di prima.');
      // Every list of Reels is read again on this.
      sendWindowEvent('flashReelLifecycleChanged', { action: 'published', reelId: id });
    } finally {
      // Runs after success and failure alike, so a rejected upload cannot keep the hold.
      letGo();
    }
  }

  async function publish(): Promise<void> {
    try {
      await send();
    } catch (error) {
      if (!isShown.current) return leaveBehind();
      // The state stays uploading_video, so submitReel keeps refusing while publish may be called
      // again by useRepeatOnReturn.
      if (isCutShort()) return;
      setState('idle');
      toast.error(reelPublishErrorMessage(error), { id: failureToast });
    }
  }

  // The retry is send and not publish, so a second failure reaches whoever called retry.
  const leaveBehind = () =>
    leftReels.leave(creator, {
      work: submitted.current!,
      text: 'Pubblicazione del Reel non confermata.',
      question: 'Vuoi cambiare profilo e perdere il Reel?',
      retry: send,
    });

  function submitReel(video: ReelVideo | null, fields: ReelFields): void {
    // After a success this stays closed until reset is called.
    if (state !== 'idle') return;
    if (!video || !reelDetails(fields).title) return toast.error('Completa video e titolo Reel.');
    submitted.current = { video, fields };
    toast.dismiss(failureToast);
    setState('uploading_video');
    void publish();
  }

  return { state, submitReel, reset: () => setState('idle') };
}
