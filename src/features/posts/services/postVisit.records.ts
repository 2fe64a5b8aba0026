import type { PostService } from '../adapter/postService.records.ts';

/** A post on somebody's profile, as the page of that profile serves it to a visitor. */
export interface PostVisit {
  /** The feed's operations for this one post. It adds what the backend asks of visitors. */
  service: PostService;
  /** Reads the posts of the profile again, which are in no feed. */
  refresh(): unknown;
}
