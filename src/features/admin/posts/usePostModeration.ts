import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import type { AdminRuntime } from '#features/admin/area/adminRuntime.records.ts';
import { markPostViewsStale, type ModerationService } from './queue.adapter.ts';
import {
  createPostModerationController,
  type ModerationSnapshot,
  type PostModerationController,
} from './queue.controller.ts';

export interface PostModerationRuntime extends AdminRuntime {
  routeActive: boolean;
  canParkRef: ParkRef;
  keepSessionView(): boolean;
}

export function usePostModeration(runtime: PostModerationRuntime, service: ModerationService) {
  const { acting, accountId, routeActive, foreground } = runtime;
  const queryClient = useQueryClient();
  const isInteractive = () => routeActive && foreground && runtime.isInteractive();
  const calls = useStable({
    isInteractive,
    onDecided: () => markPostViewsStale(queryClient, accountId),
  });
  const [snapshot, controller] = useController<ModerationSnapshot, PostModerationController>(
    () => createPostModerationController({ acting, service, ...calls }),
    '',
  );
  const interactive = isInteractive();
  useEffect(() => {
    if (!interactive) return;
    controller.resume();
    // Offline no read starts.
    return onComeback(controller.resume);
  }, [controller, interactive]);
  useParkable(runtime.canParkRef, controller.canPark);
  return { ...snapshot, controller, interactive };
}
