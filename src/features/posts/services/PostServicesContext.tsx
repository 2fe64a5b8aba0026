import { createContext, use } from 'react';
import type { Services } from '#backend/services.records.ts';

export interface PostServices
  extends Pick<
    Services,
    | 'postService'
    | 'postWorkflow'
    | 'mentionService'
    | 'locationSearchService'
    | 'chatService'
    | 'chatSyncService'
    | 'postShareAttempts'
    | 'workerProfileService'
    | 'companyProfileService'
  > {
  drafts: NonNullable<Services['postEditorDrafts']>;
  /** The same workflow with the device's images of this account. */
  mediaWorkflow: Services['postWorkflow'];
}

/** Null where posts cannot be edited. */
export const PostServicesContext = createContext<PostServices | null>(null);

export const usePostServices = () => use(PostServicesContext);
