import type { ReactNode } from 'react';
import type { HintOptions, Unsubscribe } from '#backend/hintChannels.records.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import type { LocalImageCache, PresentationLease } from '#core/identity/screenRuntime.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { CompanyOperations } from '#features/company-management/adapter/companyCalls.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { VisitorServices } from '#features/profile/network/visitorActions.records.ts';
import type { ViewerScope } from '#features/profile/page/runtime.records.ts';
import type { IdentityImageService } from '#storage/images/identityImage.records.ts';
import {
  type CompanyHintOptions,
  type CompanyPublicProjection,
  isOperating,
} from './projection.records.ts';

/** What other features show on a company's page, bound by the route. One not given is left out. */
export interface CompanyProfileParts {
  post?(post: PostRecord, place: { active: boolean; isPreview: boolean }): ReactNode;
  stories?(place: { stories: boolean; reels: boolean; active: boolean }): ReactNode;
  /** Below an open announcement. */
  application?(job: JobRequest, onReload: () => Promise<void>): ReactNode;
}

/** Without an account only `anonymous`, `scope`, `target` and the first two services are given. */
export interface CompanyProfileRuntime extends Partial<Omit<VisitorServices, 'navigation'>> {
  anonymous?: boolean;
  /** The company looks at its own page as strangers see it. */
  publicPreview?: boolean;
  accountId?: string;
  authGeneration?: number;
  scope: ViewerScope;
  target: ProfileTarget;
  foreground?: boolean;
  isInteractive?: () => boolean;
  presentationCache?: PresentationLease | null;
  localImages?: LocalImageCache | null;
  navigation?: VisitorServices['navigation'] & { onProfile(path: string): void };
  profileService: Pick<CompanyOperations, 'getPublicProfile' | 'getAnonymousProfile'>;
  mediaService?: IdentityImageService;
  publicContentService?:
    | (Pick<CompanyOperations, 'getPublicContent'> & {
        subscribePublicProfileEvents(onHint: () => void, options: CompanyHintOptions): Unsubscribe;
      })
    | null;
  notificationService?: {
    subscribeNotificationEvents(onHint: () => void, options: HintOptions): Unsubscribe;
  };
  inboundService?: Pick<CompanyOperations, 'manageInboundRequests'>;
  insightService?: Pick<CompanyOperations, 'trackInsightEvent'>;
  parts?: CompanyProfileParts;
}

/** Who looks at which company. Null until a viewer is ready. */
export function viewerKey(runtime: CompanyProfileRuntime): string | null {
  const { anonymous, accountId, authGeneration, scope, target, publicPreview } = runtime;
  const viewer = anonymous ? 'anonymous' : contextScopeKey(accountId, scope);
  const page = [target.context_id, publicPreview === true, accountId, authGeneration];
  return viewer && JSON.stringify([viewer, ...page]);
}

export const isOwnCompany = ({ accountId, scope, target }: CompanyProfileRuntime) =>
  Boolean(accountId) &&
  scope.isReady &&
  scope.context_type === 'company' &&
  scope.context_id === target.context_id;

export const isVisitor = (runtime: CompanyProfileRuntime) =>
  !runtime.anonymous && !runtime.publicPreview && !isOwnCompany(runtime);

/** Whether somebody else is looking at a company that is at work. */
export const isVisiting = (runtime: CompanyProfileRuntime, data: CompanyPublicProjection | null) =>
  isVisitor(runtime) && data !== null && isOperating(data.company);

/** Which parts of the page this viewer gets: the company shares them, and the backend has them. */
export function allowedParts(runtime: CompanyProfileRuntime, data: CompanyPublicProjection) {
  const { capabilities: can, presence } = data;
  const sees = (section: string) => data.sectionAccess[section] === true;
  const reads = !runtime.anonymous && Boolean(runtime.publicContentService);
  const watches = isVisitor(runtime) && Boolean(runtime.parts?.stories);
  return {
    jobs: reads && can.jobs === true && sees('jobs'),
    reviews: reads && can.reviews === true && sees('reviews'),
    posts: reads && can.public_activity === true && sees('posts') && Boolean(runtime.parts?.post),
    stories: watches && sees('stories'),
    reels: watches && sees('reels'),
    connections: !runtime.anonymous && Boolean(runtime.networkService),
    projects: can.projects === true && sees('projects'),
    needs: can.needs === true && sees('needs'),
    website: sees('social_links'),
    onlineDot: [
      sees('online_presence'),
      can.presence,
      presence?.can_view,
      presence?.is_online,
    ].every((sign) => sign === true),
  };
}
