import type { ProfileTarget } from '#core/routing/paths.ts';

/** What the shell does for a page that shows posts. Nothing happens once the page was left. */
export interface PostCallbacks {
  onOpenSupabaseDetail(post: { id: string }): void;
  onOpenSupabaseProfile(identity: ProfileTarget): void;
  onSupabaseDeleted(postId: string): void;
  onSupabaseUpdated(post: { id: string }): void;
}
