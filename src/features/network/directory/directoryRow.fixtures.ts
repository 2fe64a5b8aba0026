/* The members of the rows that a search finds. */

export const directoryWorkerFields = [
  'context_type',
  'context_id',
  'id',
  'opportunity_scope',
  'alias',
  'full_name',
  'job_title',
  'professional_mode',
  'professional_label',
  'bio',
  'location',
  'categories',
  'profile_image',
  'profile_image_asset_id',
  'available',
  'available_contract',
  'weekly_demand_level',
] as const;

/**
 * Unlike worker rows, these have no `opportunity_scope`, and they carry the logo's id under two
 * names, `logo_asset_id` and `avatar_asset_id`, which the company rule requires to be equal.
 */
export const directoryCompanyFields = [
  'context_type',
  'context_id',
  'id',
  'alias',
  'name',
  'description',
  'city',
  'industry',
  'employee_count',
  'logo_url',
  'logo_asset_id',
  'avatar_asset_id',
  'website',
  'is_verified',
] as const;
