/*
 * Defines the procedure manage_legacy_account_link through defineRetiredLink, with no logic of its
 * own.
 */
import { defineRetiredLink } from '../../domain/retiredLinks.ts';

export default defineRetiredLink('manage_legacy_account_link');
