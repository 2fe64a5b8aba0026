/*
 * Checks what a person wants to change in a story or Reel before it is sent. The members are
 * checked by kind first, and an unknown one refuses the whole patch. The presentation passes that
 * step unseen and then goes through its own validator, which throws its own error.
 */
import { createBackendError } from '#core/data/errors.ts';
import {
  anything,
  characters,
  distinct,
  ephemeralId,
  exact,
  flag,
  maybe,
  oneOf,
  optional,
  wholeList,
} from '#core/data/exact.ts';
import { type EphemeralKind, validateEphemeralPresentation } from './presentation.records.ts';

/**
 * Texts may be null as well as absent, flags only absent. `media_ids` takes one or two ids, which
 * must differ.
 */
const common = {
  caption: maybe(characters(0, 2000)),
  title: maybe(characters(0, 160)),
  category: maybe(characters(0, 120)),
  highlight_title: maybe(characters(0, 120)),
  audience_workers: optional(flag),
  audience_companies: optional(flag),
  presentation: optional(anything),
  media_ids: optional(distinct(wholeList(ephemeralId, 2, 1))),
};
/**
 * Only a story has a `lifetime`, and only a Reel can be 'public'.
 */
const patches = {
  story: exact({
    ...common,
    privacy: optional(oneOf('followers', 'private')),
    lifetime: optional(oneOf('24h', '48h', 'highlight')),
  }),
  // Reels stay until somebody takes them away.
  reel: exact({ ...common, privacy: optional(oneOf('public', 'followers', 'private')) }),
};

export interface ContentPatch {
  caption?: string | null;
  title?: string | null;
  category?: string | null;
  highlight_title?: string | null;
  privacy?: 'public' | 'followers' | 'private';
  audience_workers?: boolean;
  audience_companies?: boolean;
  lifetime?: '24h' | '48h' | 'highlight';
  presentation?: object;
  media_ids?: string[];
}

/** What is to be written of a story or Reel. */
export function normalizeEphemeralPatch(patch: unknown, kind: EphemeralKind): ContentPatch {
  if (!patches[kind](patch)) throw createBackendError(400, 'INVALID_EPHEMERAL_REQUEST');
  const { presentation, ...rest } = patch;
  // Without a presentation the member stays out altogether, so an empty patch remains `{}`.
  return presentation === undefined
    ? rest
    : { ...rest, presentation: validateEphemeralPresentation(presentation, kind) };
}
