import { useRef, useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import {
  type ReelPublishInput,
  reelPublishErrorMessage,
} from '#features/ephemeral/adapter/creator.records.ts';
import type { ContentRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { holdWindow } from '#ui/forms/useUnsavedGuard.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { holdWhileSending } from '../entry/holdWhileSending.controller.ts';
import { useRepeatOnReturn } from '../entry/useRepeatOnReturn.ts';
import { reelDetails, type ReelFields } from './reelForm.records.ts';
import type { ReelVideo } from './reelVideo.records.ts';

export type PublishState = 'idle' | 'uploading_video' | 'success';

const failureToast = 'reel-publish';
const unconfirmed = 'Pubblicazione del Reel non confermata.';

/**
 * After a failure the same files are sent again, by which the creator knows what has arrived. Whoever
 * has left meanwhile hears how it ended, and can still try again: nothing else has the video.
 */
export function useReelPublishing({ creator, mediaEnabled }: ContentRuntime) {
  const [state, setState] = useState<PublishState>('idle');
  const reel = useRef<ReelPublishInput>(null);
  const isCutShort = useRepeatOnReturn(mediaEnabled, () => void publish());
  const isShown = useIsShown();

  async function publish(): Promise<void> {
    const letGo = holdWhileSending();
    try {
      const { id, isEarlier } = await creator.publishReel(reel.current!);
      setState('success');
      if (!isShown.current) toast.success('Reel pubblicato');
      if (isEarlier) toast('Il Reel era già stato pubblicato, con i dati di prima.');
      // Every list of Reels is read again on this.
      sendWindowEvent('flashReelLifecycleChanged', { action: 'published', reelId: id });
    } catch (error) {
      if (!isShown.current) return offerAgain();
      if (isCutShort()) return;
      setState('idle');
      toast.error(reelPublishErrorMessage(error), { id: failureToast });
    } finally {
      letGo();
    }
  }

  function offerAgain(): void {
    // Whoever has signed out could only fail again.
    if (!keptForms.typist()) return toast.error(unconfirmed);
    const action = { label: 'Riprova', onClick: () => void publish() };
    toast.error(unconfirmed, {
      ...{ id: crypto.randomUUID(), duration: Infinity, closeButton: true, action },
      until(settle) {
        const letWindowGo = holdWindow();
        const stopWatching = keptForms.subscribe(() => keptForms.typist() ?? settle());
        return () => {
          letWindowGo();
          stopWatching();
        };
      },
    });
  }

  function submitReel(video: ReelVideo | null, fields: ReelFields): void {
    if (state !== 'idle') return;
    const details = reelDetails(fields);
    if (!video || !details.title) return toast.error('Completa video e titolo Reel.');
    const { file, cover: thumbnailFile, duration } = video;
    reel.current = { ...details, file, thumbnailFile, duration };
    toast.dismiss(failureToast);
    setState('uploading_video');
    void publish();
  }

  return { state, submitReel, reset: () => setState('idle') };
}
