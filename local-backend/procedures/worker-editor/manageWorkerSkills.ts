/*
 * Lists, adds, changes or removes a skill in the acting worker's own profile. The stored list is
 * read, edited in memory and saved whole through `saveOwnProfile`, then read again for the reply,
 * while `list` skips straight to that last read.
 */
import { exact, flag, oneOf, optional, text } from '#core/data/exact.ts';
import { skillsReply } from '#features/worker-editor/adapter/workerWrites.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { visibleText } from '../../domain/texts.ts';
import { ownWorkerId, saveOwnProfile } from '../../domain/workerEditor/ownProfile.ts';
import { profileDetails } from '../../domain/workers/profiles.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('list', 'add', 'update', 'remove'),
  skill_id: optional(text(1, 120)),
  skill_name: optional(visibleText(1, 200)),
  category: optional(text(0, 200)),
  level: optional(text(0, 200)),
  /** Skills live nowhere but in the profile, so this changes nothing. */
  remove_from_profile: optional(flag),
});

export default defineProcedure({
  name: 'manage_worker_skills',
  actor: 'context',
  accepts: command,
  check: skillsReply,
  handler(call) {
    const { action, skill_id, skill_name, category, level } = call.payload;
    const id = ownWorkerId(call.context);
    // A function, not a value, because it runs before the edit and again after the save; the reply
    // thus shows the skills as they were stored.
    const stored = () => profileDetails(call.db, id)!.technical_skills;
    if (action !== 'list') {
      const skills = stored();
      const name = skill_name?.trim();
      // An id decides alone when given, so an update can carry a new name and rename the skill.
      // Otherwise the name is compared without regard to case.
      const place = skills.findIndex((skill) =>
        skill_id ? skill.id === skill_id : skill.name?.toLowerCase() === name?.toLowerCase(),
      );
      // Past this line `place` is -1 only for `add`. Without the refusal, `splice(-1, 1)` would
      // remove the last skill.
      if (place < 0 && action !== 'add') refuse(404, 'skill_not_found');
      const old = skills[place];
      if (action === 'remove') skills.splice(place, 1);
      else {
        // Adding a name that is already there changes that entry instead of doubling it; a new one
        // goes to the end, at index 3 in a list of three. Members left out keep their old value,
        // while an empty category or level replaces it.
        skills[old ? place : skills.length] = {
          ...old,
          name: name ?? old?.name ?? refuse(400, 'skill_name_required'),
          category: category ?? old?.category,
          level: level ?? old?.level,
        };
      }
      saveOwnProfile(call, id, { technical_skills: skills });
    }
    return { ok: true as const, skills: stored() };
  },
});
