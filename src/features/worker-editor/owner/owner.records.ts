import type { ReactNode } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import type { AliasChecks } from '#core/identity/aliasRules.ts';
import type { AccountRecord, SessionViewRuntime } from '#core/identity/auth.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { OwnProofServices } from '#features/proofs/lost/lostProofs.records.ts';
import type { NetworkRuntime } from '#features/network/connections/networkPage.records.ts';
import type { EditableSection } from '#features/worker-profile/sections/sections.records.ts';
import type { EditorProfile } from '../adapter/editorProfile.records.ts';
import type { WorkerProfileReads } from '../adapter/workerReads.records.ts';
import type { WorkerOwnerCalls } from '../adapter/workerWrites.records.ts';
import type { TaxProfileService } from '../fiscal/taxProfile.records.ts';
import type { ProfileMediaService } from '#features/profile/images/profileMedia.records.ts';
import type { QuickSection } from '../quick/sections.records.ts';
import type { SharingPanel } from '#features/profile/sharing/visibility.records.ts';

export type PictureField = 'profile_image' | 'cover_image';
export type EndorsementKind = 'incoming' | 'authored';
export type OwnerMetric = 'connections' | 'radar' | 'reviews';

/** What lies over the page: one at a time. */
export type OwnerDialog =
  | { kind: 'quick'; section: QuickSection }
  | { kind: 'structured'; list: EditableSection }
  | { kind: 'image'; field: PictureField; file: File }
  | { kind: 'sharing'; panel: SharingPanel }
  | { kind: 'endorsements'; of: EndorsementKind }
  | { kind: 'metric'; metric: OwnerMetric }
  | { kind: 'picture'; url: string }
  | { kind: 'evidence' | 'cv' };

/** What the part of another feature learns of the owner's page. */
export interface OwnerVisit {
  profile: EditorProfile;
  /** The page is on screen. */
  active: boolean;
  /** Takes a key of the section picker, such as `basic` or `structured:work_experiences`. */
  selectSection(key: string): void;
  /** Closes the part, where it is a dialog. */
  onClose(): void;
}

type Part = (visit: OwnerVisit) => ReactNode;

/** Bound to their services by the route. Without a part there is no tile or button for it. */
export interface OwnerParts {
  agenda?: Part;
  activity?: Part;
  /** These four are dialogs, mounted while they are open. */
  reviews?: Part;
  evidence?: Part;
  cv?: Part;
  endorsements?(visit: OwnerVisit, kind: EndorsementKind): ReactNode;
}

type Action = (() => void) | undefined;

export interface WorkerOwnerRuntime extends ScreenRuntime {
  user: AccountRecord;
  ownedWorkerId: string;
  routeActive?: boolean;
  foreground: boolean;
  service: Omit<WorkerOwnerCalls, 'manageWorkerSkills'> & ProfileMediaService & NotificationEvents;
  /** Reads the page as others see it. */
  profileService: Pick<WorkerProfileReads, 'getPublicProfile'>;
  /** What may go with an item of the profile's lists. */
  proofs: OwnProofServices;
  aliasChecksService: AliasChecks;
  taxProfileService?: TaxProfileService | null;
  resumeService: Pick<SessionViewRuntime, 'retainOwnerView'>;
  networkRuntime?: NetworkRuntime;
  connectionCount?: number | null;
  parts?: OwnerParts;
  /** Name or portrait were saved, which the header and the menus show too. */
  onIdentitySaved?: Action;
  onOpenPreview?: Action;
  onOpenAnalytics?: Action;
  onOpenProgress?: Action;
  onOpenPremium?: Action;
  onOpenAgenda?: Action;
  onCreateStory?: Action;
  onClose?: Action;
}
