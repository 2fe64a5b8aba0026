/*
 * Places the previews of a shared post and a shared job in a bubble. A card needs both its
 * reference and the matching service, so either, both or none may appear.
 */
import { use } from 'react';
import { SharedJobPreview } from '../actions/SharedJobPreview.tsx';
import { SharedPostPreview } from '../actions/SharedPostPreview.tsx';
import type { JobReference } from '../actions/sharedJob.records.ts';
import { MessageSurroundingsContext, ReferenceReaderContext } from './MessageSurroundings.tsx';

interface ReferencesProps {
  postId: string | null | undefined;
  job: JobReference | null;
}

/** The cards of the post and of the announcement that a message points to. */
export function MessageReferences({ postId, job }: ReferencesProps) {
  // Must be rendered within both context providers, as neither value has a fallback.
  const { postService, postWorkflow, jobService, onOpenPost } = use(MessageSurroundingsContext)!;
  // The post card gets this reader as it is. The job card gets a copy with epoch fixed at 0, so a
  // changed epoch does not reach it.
  const reader = use(ReferenceReaderContext)!;
  return (
    <>
      {postId && postService && (
        <SharedPostPreview
          service={postService}
          workflow={postWorkflow}
          {...{ reader, postId }}
          onOpen={onOpenPost}
        />
      )}
      {job && jobService && (
        <SharedJobPreview service={jobService} reader={{ ...reader, epoch: 0 }} reference={job} />
      )}
    </>
  );
}
