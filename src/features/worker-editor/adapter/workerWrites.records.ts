/*
 * Builds the calls by which a worker reads and changes their own profile, availability and skills.
 * Each request starts from the same worker context, and each reply must fit a rule before it is
 * used. Editor data and saved settings must also carry the id of the worker in the command. A
 * change of availability uses the same backend function as the settings, but gives back a short
 * card.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { part, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { having, ifGiven, list, maybe, oneOf, text } from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import {
  availabilityReceipt,
  type EditorProfile,
  type ProfileChange,
  workerEditorProjection,
  workerSaveReceipt,
} from './editorProfile.records.ts';
import {
  normalizeWorkerContext,
  normalizeWorkerProfilePatch,
  workerContext,
} from './workerFields.records.ts';

interface SkillCommand extends ProfileTarget {
  action?: 'list' | 'add' | 'update' | 'remove';
  skill_id?: string;
  skill_name?: string;
  category?: string;
  level?: string;
  remove_from_profile?: boolean;
}

/**
 * Puts the worker context first in each request, so that a command without a valid worker is
 * refused in the same way for all of them.
 */
const request = (name: string, ...parts: Parameters<typeof rpc>[2]) =>
  rpc(name, 'INVALID_WORKER_CONTEXT', [workerContext, ...parts], { members: 'any' });

/**
 * The command is normalised before the comparison, since screens name the worker in several ways:
 * `workerId: ' w1 '` has to match a profile with the id `w1`.
 */
const isOwn = ({ profile }: { profile: { id: string } }, command: ProfileTarget) =>
  profile.id === normalizeWorkerContext({ ...command }).context_id;

/**
 * A null `visibility` becomes undefined, so that it reads as no change of audience.
 */
const change = part([], ({ patch, visibility }) => ({
  patch: normalizeWorkerProfilePatch(patch),
  visibility: visibility ?? undefined,
}));

/**
 * Only a real boolean passes: `'true'`, 0 or a missing value is refused with a 400 and not
 * converted. The patch holds this one member, so no other field of the profile is sent along.
 */
const availability = part([], ({ available }) => {
  if (typeof available !== 'boolean') throw createBackendError(400, 'INVALID_AVAILABILITY');
  return { patch: { available } };
});

/**
 * Without an action the skills are only listed. The plain `name` and `id` stand in when the longer
 * names are missing or null.
 */
const skill = part([], (command) => ({
  action: command.action ?? 'list',
  skill_name: command.skill_name ?? command.name,
  skill_id: command.skill_id ?? command.id,
}));

export const skillsReply = having({
  ok: ifGiven(oneOf(true)),
  skills: maybe(list(having({ id: maybe(text()), name: maybe(text()) }))),
});

/** The short record by which lists and cards know a worker. */
function workerCard(profile: Omit<EditorProfile, 'visibility'> & { skills?: unknown[] }) {
  const { id, alias, bio, job_title, location, available, profile_image: image } = profile;
  // An empty name counts as missing, so the alias takes its place, and then the fixed word.
  const name = profile.full_name || alias || 'Lavoratore';
  // The same picture and name are repeated under several members. Of the phone number only its
  // presence is told: `'333'` becomes true, and a missing or empty one false.
  return {
    id,
    context_type: 'worker',
    context_id: id,
    full_name: name,
    name,
    alias,
    profile_image: image,
    profile_image_url: image,
    avatar: image,
    bio,
    job_title,
    technical_skills: profile.technical_skills ?? [],
    skills: profile.skills ?? [],
    location,
    phone: Boolean(profile.phone),
    available,
    experience_years: profile.experience_years,
    education: profile.education ?? [],
    education_level: profile.education_level,
  };
}

/** What a worker reads and writes of their own profile. */
export const workerOwnerCalls = {
  getEditorData: call<ProfileTarget>(request('get_worker_profile_editor_data'))
    .replies(workerEditorProjection, 'INVALID_WORKER_EDITOR_PROJECTION')
    .where(isOwn),
  updateOwnerSettings: call<ProfileTarget & ProfileChange>(
    request('update_worker_profile_core', change),
  )
    .replies(workerSaveReceipt, 'INVALID_WORKER_SAVE')
    .where(isOwn),
  updateWorkerAvailability: call<ProfileTarget & { available: boolean }>(
    request('update_worker_profile_core', availability),
  )
    .replies(availabilityReceipt, 'BACKEND_UNAVAILABLE')
    .gives(({ profile }) => ({ data: { success: true, workerProfile: workerCard(profile) } })),
  manageWorkerSkills: call<SkillCommand>(
    request('manage_worker_skills', skill, passed('category', 'level', 'remove_from_profile')),
  ).replies(skillsReply, 'INVALID_WORKER_SKILLS'),
};

export type WorkerOwnerCalls = Operations<typeof workerOwnerCalls>;
