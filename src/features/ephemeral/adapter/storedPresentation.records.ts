/*
 * Reads a stored story presentation leniently, with the member rules of the strict check. One that
 * passes whole is returned as it is; otherwise unfit members and overlays are repaired or dropped
 * one by one. The result has to pass the strict rule too, or the story gets an empty presentation.
 */
import type { Rule } from '#core/data/exact.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import {
  mostStoryOverlays,
  overlayMembers,
  overlayRanges,
  storyAudio,
  storyDefaults,
  storyMembers,
  storyOverlay,
  type StoryOverlay,
  type StoryPresentation,
  storyPresentation,
  textStyle,
} from './presentation.records.ts';

const formerEffects = new Map<unknown, string>([
  ['pulse', 'softPulse'],
  ['bounce', 'float'],
]);

/** The members that follow their rules. */
function fitting(rules: Record<string, Rule<unknown>>, given: unknown): PlainRecord {
  if (!isRecord(given)) return {};
  // `hasOwn` keeps a stored name such as `toString` from finding an inherited function and using
  // it as a rule.
  return Object.fromEntries(
    Object.entries(given).filter(
      ([name, value]) => Object.hasOwn(rules, name) && rules[name]!(value),
    ),
  );
}

function withinRanges(given: PlainRecord): PlainRecord {
  const numbers = Object.entries(overlayRanges).flatMap(([name, [min, max]]) => {
    // Text is read as well, so '2' gives 2. What gives no number stays as it was; `fitting` then
    // drops it and the default stands.
    const value = Number.parseFloat(String(given[name]));
    return Number.isNaN(value) ? [] : [[name, Math.min(max, Math.max(min, value))]];
  });
  return { ...given, ...Object.fromEntries(numbers) };
}

function readOverlay(given: unknown, index: number): StoryOverlay[] {
  if (!isRecord(given)) return [];
  const fx = formerEffects.get(given.fx) ?? given.fx;
  const isSticker = given.type === 'sticker';
  // The order counts: fitting members replace the defaults, and content, style and id replace what
  // was stored. The index as id keeps overlays distinct.
  const overlay: unknown = {
    x: 0.5,
    y: 0.5,
    scale: 1,
    ...fitting(overlayMembers, withinRanges({ ...given, fx })),
    content: (isSticker && (given.emoji || given.content || given.sticker_id)) || given.content,
    style: fitting(textStyle, given.style),
    id: `${index}`,
  };
  return storyOverlay(overlay) ? [overlay] : [];
}

/**
 * What the backend keeps may come from another version of the application. Whatever of it can be
 * drawn is drawn: a story without its words would say nothing, or something else.
 */
export function readStoryPresentation(stored: unknown): StoryPresentation {
  if (storyPresentation(stored)) return stored;
  if (!isRecord(stored)) return {};
  const overlays = Array.isArray(stored.overlays) ? stored.overlays.flatMap(readOverlay) : [];
  const read: unknown = {
    ...fitting(storyMembers, stored),
    overlays: overlays.slice(0, mostStoryOverlays),
    audio: { ...storyDefaults.audio, ...fitting(storyAudio, stored.audio) },
  };
  return storyPresentation(read) ? read : {};
}
