/*
 * Fills in the profiles of the demo workers, merged from three modules into one table keyed by
 * login. Each profile is split: visibility goes to the worker row, the rest through
 * `writeProfileDetails`, after list entries have received ids and project pictures have been
 * stored.
 */
import { readFileSync } from 'node:fs';
import { newId, type Tools } from '../core/tools.ts';
import { writeProfileDetails } from '../domain/workers/profiles.ts';
import * as crafts from './profiles/crafts.ts';
import * as kitchensAndFields from './profiles/kitchensAndFields.ts';
import * as offices from './profiles/offices.ts';
import { defineSeed } from './world.ts';

/**
 * A login exported by two of the modules would keep only the later profile.
 */
const profiles = { ...crafts, ...kitchensAndFields, ...offices };

/**
 * An absent list becomes an empty one, and an id already present in an item wins over the new one.
 */
const withIds = <T>(items: readonly T[] = []) => items.map((item) => ({ id: newId(), ...item }));

const upload = ({ media }: Tools, accountId: string, picture: string) =>
  media.store({
    accountId,
    purpose: 'profile',
    requestId: newId(),
    bytes: readFileSync(new URL(`pictures/${picture}.webp`, import.meta.url)),
    types: ['image/webp'],
    maxBytes: 1024 * 1024,
  }).id;

export default defineSeed(({ backend, daysAgo, through }) => {
  daysAgo(20, '21:00');
  for (const [login, profile] of Object.entries(profiles)) {
    const { projects, visibility = {}, isPrivate, ...details } = profile;
    const { accountId, id } = through(login);
    backend.command((tools) => {
      // One flag, `isPrivate`, closes the profile both inside the application and on the web.
      tools.db.update('worker', id, { visibility, is_public: !isPrivate, web_public: !isPrivate });
      writeProfileDetails(tools, id, {
        ...details,
        technical_skills: withIds(details.technical_skills),
        languages: withIds(details.languages),
        work_experiences: withIds(details.work_experiences),
        education: withIds(details.education),
        certifications: withIds(details.certifications),
        portfolio_items: withIds(projects).map(({ picture, ...project }) => ({
          ...project,
          image_asset_id: upload(tools, accountId, picture),
        })),
      });
    });
  }
});
