import { isContextType } from '#core/identity/scope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';

export interface PostAuthorRef {
  type?: string | null;
  context_type?: string | null;
  context_id?: string | null;
  name?: string | null;
}

/** The worker or company behind a post; null when its record names neither. */
export function authorTarget(author: PostAuthorRef | null | undefined): ProfileTarget | null {
  const type = author?.context_type ?? author?.type;
  const id = author?.context_id;
  return isContextType(type) && id ? { context_type: type, context_id: id } : null;
}
