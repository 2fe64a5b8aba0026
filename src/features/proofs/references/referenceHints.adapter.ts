/*
 * Lets a visitor's page hear hints that a worker's public references changed. `resolve` checks the
 * options and describes the channel, including the one topic it accepts. `createReferenceHints`
 * keeps the channels in a map, so later subscriptions for the same worker and preview flag share
 * one.
 */
import { requireText } from '#backend/commandParts.records.ts';
import {
  type HintDescriptor,
  hintChannels,
  type RealtimeHintEvent,
  type ReferenceHintOptions,
} from '#backend/hintChannels.records.ts';
import { createRealtimeHintChannel, type HintClient } from '#backend/hintChannels.ts';
import { createBackendError } from '#core/data/errors.ts';

const channel = hintChannels.referenceProfile;
const refusal = 'REFERENCE_RESOURCE_REQUIRED';

/**
 * Refuses anything but a worker as target, and a missing account id. The target becomes the
 * subject of the call, while the options' own context becomes the viewer.
 */
function resolve(options: ReferenceHintOptions): HintDescriptor {
  const { context_type, target_context_type, preview_as_visitor = false } = options;
  const workerId = requireText(options.target_context_id, refusal, 120);
  const isComplete =
    target_context_type === 'worker' &&
    typeof preview_as_visitor === 'boolean' &&
    options.expected_account_id;
  if (!isComplete) throw createBackendError(400, refusal);
  const context_id = options.context_id.trim();
  return {
    ...channel,
    rpcPayload: {
      source_scope: 'connections',
      context_type: 'worker',
      context_id: workerId,
      viewer_context_type: context_type,
      viewer_context_id: context_id,
      view_mode: 'authenticated_visitor',
      preview_as_visitor,
    },
    eventData: {
      type: channel.eventName,
      context_type,
      context_id,
      target_context_type,
      target_context_id: workerId,
    },
    key: [workerId, preview_as_visitor],
    acceptsTopic: (topic) => topic === channel.topic + workerId,
  };
}

/** One channel for each worker and preview flag: a visit must not end that of the parked preview. */
export function createReferenceHints(client: HintClient) {
  const open = () => createRealtimeHintChannel(client, { resolve });
  const channels = new Map<string, ReturnType<typeof open>>();
  return Object.freeze({
    subscribePublicReferenceEvents(
      onHint: (hint: RealtimeHintEvent) => void,
      options: ReferenceHintOptions,
    ) {
      // Comparing with `true` makes a missing flag equal to `false`: for worker `w1` both give
      // `["w1",false]`, and the preview gives `["w1",true]`.
      const key = JSON.stringify([options.target_context_id, options.preview_as_visitor === true]);
      const hints = channels.get(key) ?? open();
      channels.set(key, hints);
      return hints.subscribe(onHint, options);
    },
  });
}
