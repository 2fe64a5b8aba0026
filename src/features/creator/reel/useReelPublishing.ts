import { useEffect, useRef, useState } from 'react';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import type { EphemeralCreator } from '#features/ephemeral/adapter/creator.controller.ts';
import { reelPublishErrorMessage } from '#features/ephemeral/adapter/creator.records.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { reelDetails, type ReelFields } from './reelForm.records.ts';
import type { ReelVideo } from './reelVideo.records.ts';

export type PublishState = 'idle' | 'uploading_video' | 'success';

const failureToast = 'reel-publish';

/** After a failure the same files are sent again, by which the creator knows what has arrived. */
export function useReelPublishing(creator: EphemeralCreator) {
  const [state, setState] = useState<PublishState>('idle');
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function submitReel(video: ReelVideo | null, fields: ReelFields): Promise<void> {
    if (state !== 'idle') return;
    const details = reelDetails(fields);
    if (!video || !details.title) return toast.error('Completa video e titolo Reel.');
    const { file, cover: thumbnailFile, duration } = video;
    toast.dismiss(failureToast);
    setState('uploading_video');
    try {
      const { id } = await creator.publishReel({ ...details, file, thumbnailFile, duration });
      setState('success');
      // Every list of Reels is read again on this.
      sendWindowEvent('flashReelLifecycleChanged', { action: 'published', reelId: id });
    } catch (error) {
      setState('idle');
      if (isShown.current) toast.error(reelPublishErrorMessage(error), { id: failureToast });
    }
  }

  return { state, submitReel, reset: () => setState('idle') };
}
