import { codeError } from '#core/data/errors.ts';
import { also, anything, having, oneOf, type Rule, text } from '#core/data/exact.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import type { ConnectionStatus } from '#features/network/connections/connection.records.ts';
import type { SectionAccess } from './audiences.records.ts';
import type {
  Availability,
  ContactInfo,
  CvSections,
  ReviewsSummary,
  WorkerProfile,
} from './profile.records.ts';

export type VisitorViewMode = 'authenticated_visitor' | 'anonymous_visitor';

/** How a visitor stands towards the worker or company whose page they read. */
export interface ViewerRelationship {
  /** False where nobody is signed in. */
  available?: boolean;
  is_self?: boolean;
  connection_status?: ConnectionStatus['status'];
  can_message?: boolean;
  can_manage?: boolean;
  is_in_radar?: boolean;
}

/** A worker's profile as one viewer may see it: what is not granted is not in it. */
export interface WorkerPublicProjection {
  ok: true;
  publicView: true;
  /** Also in the owner's preview. */
  isOwner: false;
  viewMode: VisitorViewMode;
  previewAsVisitor?: boolean;
  profile: WorkerProfile;
  sections: CvSections;
  sectionAccess: Partial<SectionAccess>;
  availability: Availability;
  contactInfo?: ContactInfo | null;
  counts?: Partial<Record<'connections' | 'radar' | 'experiences', number | null>>;
  presence?: { can_view?: boolean; is_online?: boolean };
  reviewsSummary?: ReviewsSummary | null;
  viewerRelationship?: ViewerRelationship;
}

const present = also(anything, Boolean);

export const workerPublicProjection = having({
  ok: oneOf(true),
  publicView: oneOf(true),
  isOwner: oneOf(false),
  viewMode: oneOf('authenticated_visitor', 'anonymous_visitor'),
  profile: having({ id: text(1) }),
  sections: present,
  sectionAccess: present,
  availability: present,
}) as Rule<unknown> as Rule<WorkerPublicProjection>;

/** The reply, if it shows the worker who was asked for to the kind of reader who asked. */
export function checkWorkerPublicProjection(
  reply: unknown,
  workerId: string | undefined,
  anonymous: boolean,
): WorkerPublicProjection {
  const found: unknown = unwrapDataOrEmpty(reply);
  const fits =
    workerPublicProjection(found) &&
    found.viewMode === (anonymous ? 'anonymous_visitor' : 'authenticated_visitor') &&
    // Whoever asks by alias does not know the id yet.
    (workerId === undefined || found.profile.id === workerId);
  if (!fits) throw codeError('INVALID_WORKER_PUBLIC_PROJECTION');
  return found;
}
