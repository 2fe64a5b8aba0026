import type { ReactNode } from 'react';

/** Will retire drafts of posts before the application below is ready; there are none yet. */
export function PostDraftAuthGate({ children }: { services: object; children: ReactNode }) {
  return children;
}
