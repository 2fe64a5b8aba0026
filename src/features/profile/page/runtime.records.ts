import type { ReactNode } from 'react';
import type {
  HintOptions,
  ReferenceHintOptions,
  Unsubscribe,
} from '#backend/hintChannels.records.ts';
import { type ActiveContext, isActingRole, type ScopeRef } from '#core/identity/scope.ts';
import type { LocalImageCache, ParkRef, PresentationLease } from '#core/identity/screenRuntime.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { WorkerProfileReads } from '#features/worker-editor/adapter/workerReads.records.ts';
import type { IdentityImageService } from '#storage/images/identityImage.records.ts';
import type { VisitorServices } from '#features/profile/network/visitorActions.records.ts';
import type { EvidenceQuery } from '#features/worker-profile/sections/evidence.records.ts';
import type { WorkerPublicProjection } from './projection.records.ts';

export type ViewerScope = ScopeRef & Partial<Pick<ActiveContext, 'role'>>;

interface ProfileHints {
  subscribePublicReferenceEvents(onHint: () => void, options: ReferenceHintOptions): Unsubscribe;
  subscribeNotificationEvents(onHint: () => void, options: HintOptions): Unsubscribe;
}

/** What the part of another feature learns of the page that it stands in. */
export interface ProfileVisit {
  target: ProfileTarget;
  name: string;
  previewAsVisitor: boolean;
  /** Changes with every read of the profile: the part reads again, and keeps what it shows. */
  refreshKey: string;
  /** The page is on screen. */
  active: boolean;
  /** Whether commands may be sent: at this render, and at the moment of asking. */
  interactive: boolean;
  isInteractive(): boolean;
  canKeepReady(): boolean;
}

export interface PublicEvidence extends EvidenceQuery {
  isError: boolean;
  isReading: boolean;
  retry(): void;
}

type Part = (visit: ProfileVisit) => ReactNode;

/**
 * What other features show on a profile, bound to their services by the route. The page decides
 * who sees each; one that is not given is left out.
 */
export interface ProfileParts {
  posts?: Part;
  stories?: Part;
  music?: Part;
  references?: Part;
  endorsements?: Part;
  endorsementsDialog?(visit: ProfileVisit, onClose: () => void): ReactNode;
  /** These two are a button with its dialog. `skills` are those that the worker declares. */
  practicalTest?(visit: ProfileVisit, label: string, skills: string[]): ReactNode;
  proposal?(visit: ProfileVisit, scope: 'flash' | 'career', label: string): ReactNode;
  /** Reads the proofs of the skills, while `open`, for what stands under the tabs. */
  evidence?(
    visit: ProfileVisit,
    open: boolean,
    children: (evidence: PublicEvidence) => ReactNode,
  ): ReactNode;
}

/** Without an account only `anonymous`, `scope`, `target` and `profileService` are given. */
export interface WorkerProfileRuntime extends Partial<VisitorServices> {
  anonymous?: boolean;
  accountId?: string;
  authGeneration?: number;
  scope: ViewerScope;
  target: ProfileTarget;
  /** The account's worker, while it acts as that worker. */
  ownedWorkerId?: string | null;
  foreground?: boolean;
  /** False while the owner's preview is parked. */
  routeActive?: boolean;
  isInteractive?: () => boolean;
  canKeepPresentation?: () => boolean;
  canParkRef?: ParkRef;
  presentationCache?: PresentationLease | null;
  localImages?: LocalImageCache | null;
  profileService: Pick<WorkerProfileReads, 'getPublicProfile' | 'getAnonymousProfile'> &
    IdentityImageService;
  referenceService?: ProfileHints | null;
  parts?: ProfileParts;
}

type Viewer = Pick<
  WorkerProfileRuntime,
  'anonymous' | 'accountId' | 'scope' | 'target' | 'ownedWorkerId'
>;

export const isOwnerPreview = ({ anonymous, accountId, scope, target, ownedWorkerId }: Viewer) =>
  !anonymous &&
  Boolean(accountId) &&
  scope.isReady &&
  scope.context_type === 'worker' &&
  target.context_type === 'worker' &&
  scope.context_id === target.context_id &&
  ownedWorkerId === target.context_id;

/** The page shows the owner their profile as visitors see it, and the backend confirmed that. */
export const isOwnerPreviewPresentation = (viewer: Viewer, data: WorkerPublicProjection | null) =>
  isOwnerPreview(viewer) &&
  viewer.scope.role === 'owner' &&
  data?.viewMode === 'authenticated_visitor' &&
  data.previewAsVisitor === true &&
  data.profile.id === viewer.target.context_id;

/** Which parts of the page this viewer gets, beyond the sections that the worker shares. */
export function allowedParts(runtime: WorkerProfileRuntime, data: WorkerPublicProjection) {
  const { scope, parts = {} } = runtime;
  const { sectionAccess: access, viewerRelationship: relationship } = data;
  const isSignedIn =
    !runtime.anonymous && scope.isReady && data.viewMode === 'authenticated_visitor';
  const isVisitor = isSignedIn && data.previewAsVisitor !== true;
  const isRecruiting = scope.context_type === 'company' && isActingRole(scope.role);
  const seesPosts = isSignedIn && access.posts === true;
  const seesSkills = isSignedIn && access.technical_skills === true;
  const seesReferences = isSignedIn && access.professional_references === true;
  const mayProve =
    isVisitor && seesSkills && relationship?.available === true && relationship.is_self === false;
  const isConnected = relationship?.connection_status === 'accepted';
  return {
    visitorActions: isVisitor,
    posts: seesPosts && Boolean(parts.posts),
    stories: seesPosts && isVisitor && Boolean(parts.stories),
    music: isSignedIn && access.spotify === true,
    proposals: isVisitor && isRecruiting,
    evidence: seesSkills && Boolean(parts.evidence),
    references: seesReferences,
    endorsements: seesReferences && seesSkills,
    confirmSkills: mayProve && isConnected && Boolean(parts.endorsementsDialog),
    practicalTest: mayProve && isRecruiting && Boolean(parts.practicalTest),
  };
}

export type AllowedParts = ReturnType<typeof allowedParts>;
