import type { ContextType } from '#core/identity/scope.ts';

/** A picture of a profile: portrait, logo, cover. */
export interface ProfileImageTarget {
  context_type: ContextType;
  context_id: string;
  /** The asset's id. */
  id: string;
}

export interface ProfileImageRequest extends ProfileImageTarget {
  expected_account_id?: string;
  viewer_context_type?: ContextType;
  viewer_context_id?: string;
  view_mode?: string;
  preview_as_visitor?: boolean;
}

export interface ProfileMediaRequest extends Omit<ProfileImageTarget, 'id'> {
  expected_account_id?: string;
  id?: string | null;
  /** A plain address of the time before assets; used when there is no `id`. */
  url?: string | null;
}
