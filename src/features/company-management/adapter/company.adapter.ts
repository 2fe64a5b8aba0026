/*
 * Puts together the frozen adapter that company screens use: the operations of the call table, the
 * media methods and a subscription to profile hints, all over one client. The subscription's
 * options go through `resolve`, which checks the target and describes the channel to listen on.
 */
import { type HintDescriptor, hintChannels } from '#backend/hintChannels.records.ts';
import { createRealtimeHintChannel, type HintClient } from '#backend/hintChannels.ts';
import { createOperations } from '#backend/operations.ts';
import { having, oneOf, text } from '#core/data/exact.ts';
import type { CompanyHintOptions } from '#features/company-profile/page/projection.records.ts';
import { createBrandMediaAdapter } from './brandMedia.adapter.ts';
import { companyCalls } from './companyCalls.records.ts';
import { requireFitting } from './companyFields.records.ts';

const channel = hintChannels.companyProfile;
/**
 * The account id must be present, though `resolve` does not copy it into the descriptor.
 */
const watched = having({
  target_context_type: oneOf('company'),
  target_context_id: text(1, 120),
  expected_account_id: text(1),
});

function resolve(options: CompanyHintOptions): HintDescriptor {
  const { target_context_id } = requireFitting(
    options,
    watched,
    'COMPANY_PROFILE_RESOURCE_REQUIRED',
  );
  const viewer = { context_type: options.context_type, context_id: options.context_id.trim() };
  // Only a literal true makes a preview; otherwise the payload leaves the member out.
  const isPreview = options.public_preview === true;
  // The target is the company looked at and the viewer is whoever looks. The key holds the company
  // and the preview flag, but not the viewer.
  return {
    ...channel,
    rpcPayload: {
      context_type: 'company',
      context_id: target_context_id,
      viewer_context_type: viewer.context_type,
      viewer_context_id: viewer.context_id,
      ...(isPreview && { public_preview: true }),
    },
    eventData: {
      type: channel.eventName,
      ...viewer,
      target_context_type: 'company',
      target_context_id,
    },
    key: [target_context_id, isPreview],
    // The whole topic must match, so a listener for 'c1' does not take hints for 'c12'.
    acceptsTopic: (topic) => topic === channel.topic + target_context_id,
  };
}

/** How every screen of a company, public or its team's, reaches the backend. */
export const createCompanyAdapter = (client: HintClient) =>
  Object.freeze({
    ...createOperations(client, companyCalls),
    ...createBrandMediaAdapter(client),
    subscribePublicProfileEvents: createRealtimeHintChannel(client, { resolve }).subscribe,
  });
