/*
 * Defines the procedure manage_profile_ownership through defineRetiredLink, with no logic of its
 * own.
 */
import { defineRetiredLink } from '../../domain/retiredLinks.ts';

export default defineRetiredLink('manage_profile_ownership');
