import { codeError } from '#core/data/errors.ts';
import {
  arranged,
  type Checked,
  finite,
  flag,
  having,
  mapOf,
  maybe,
  oneOf,
  optional,
  readReply,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import {
  availability,
  contactInfo,
  cvSections,
  reviewsSummary,
  workerProfile,
} from '#features/worker-profile/page/profile.records.ts';

const viewModes = ['authenticated_visitor', 'anonymous_visitor'] as const;
const mark = optional(flag);
const figure = maybe(finite);

/** How a visitor stands towards the worker or company whose page they read. */
export const viewerRelationship = having({
  /** False where nobody is signed in. */
  available: mark,
  is_self: mark,
  connection_status: optional(
    oneOf('none', 'pending_outgoing', 'pending_incoming', 'accepted', 'blocked'),
  ),
  can_message: mark,
  can_manage: mark,
  is_in_radar: mark,
});
export type ViewerRelationship = Checked<typeof viewerRelationship>;

/** A worker's profile as one viewer may see it: what is not granted is not in it. */
const projection = having({
  ok: oneOf(true),
  publicView: oneOf(true),
  /** Also in the owner's preview. */
  isOwner: oneOf(false),
  viewMode: oneOf(...viewModes),
  previewAsVisitor: mark,
  profile: workerProfile,
  sections: cvSections,
  sectionAccess: mapOf(flag),
  availability,
  contactInfo: maybe(contactInfo),
  counts: optional(having({ connections: figure, radar: figure, experiences: figure })),
  presence: optional(having({ can_view: mark, is_online: mark })),
  reviewsSummary: maybe(reviewsSummary),
  viewerRelationship: optional(viewerRelationship),
});
const groups = ['sections', 'sectionAccess', 'availability'];
/** A group need only be there: one in another form says nothing. */
export const workerPublicProjection = arranged(projection, (reply) => ({
  ...reply,
  ...Object.fromEntries(
    groups.flatMap((name) => (reply[name] && !isRecord(reply[name]) ? [[name, {}]] : [])),
  ),
}));
export type WorkerPublicProjection = Checked<typeof workerPublicProjection>;

/** The reply, if it shows the worker who was asked for to the kind of reader who asked. */
export function checkWorkerPublicProjection(
  reply: unknown,
  workerId: string | undefined,
  anonymous: boolean,
): WorkerPublicProjection {
  const found = readReply(workerPublicProjection, unwrapDataOrEmpty(reply));
  const fits =
    found &&
    found.viewMode === (anonymous ? 'anonymous_visitor' : 'authenticated_visitor') &&
    // Whoever asks by alias does not know the id yet.
    (workerId === undefined || found.profile.id === workerId);
  if (!fits) throw codeError('INVALID_WORKER_PUBLIC_PROJECTION');
  return found;
}
