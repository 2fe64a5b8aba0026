/*
 * Joins the shapes of the four saved screens into one type, each shape declared in its own
 * records.
 */
import type { MessagesSnapshot } from '#features/chat/sync/savedMessages.records.ts';
import type { HubSnapshot } from '#features/jobs/hub/savedHub.records.ts';
import type { OwnerProfileSnapshot } from '#features/profile/cached/savedProfile.records.ts';
import type { HomeSnapshot } from './home.records.ts';

export type ScreenSnapshot = HomeSnapshot | MessagesSnapshot | OwnerProfileSnapshot | HubSnapshot;
