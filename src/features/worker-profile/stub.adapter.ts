/*
 * Creates the profile reviews adapter with unbuiltAdapter, under the name 'reviews.owner_read'.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createProfileReviewsAdapter = unbuiltAdapter('PROFILE_REVIEWS', 'reviews.owner_read');
