/*
 * Runs a delayed profile search for a mention and reports its progress as a status with items. An
 * effect starts a timer for each intent; once it fires, support is checked first and the profiles
 * are searched after. Results are stored together with the intent that asked for them, so an
 * answer to an earlier one is never shown for the present one.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { codeError } from '#core/data/errors.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import { searchMentionProfiles } from '#features/posts/adapter/mentions.adapter.ts';
import type { PostWorkflow } from '../workflow/postWorkflow.records.ts';

export type MentionService = Parameters<typeof searchMentionProfiles>[0];
export type PostMentionCandidate = Awaited<ReturnType<typeof searchMentionProfiles>>[number];

export interface MentionSources {
  service?: MentionService;
  /** Asked before every search whether this context may mention people. */
  workflow?: Partial<Pick<PostWorkflow, 'getMentionSupport'>> | null;
  scope?: PostScope | null;
}

interface Found {
  status: 'waiting' | 'loading' | 'type' | 'ready' | 'empty' | 'error';
  items: readonly PostMentionCandidate[];
}

const quietMs = 250;
const waiting: Found = { status: 'waiting', items: [] };

/**
 * The profiles for what is typed after an "@", searched once typing pauses. Every new `intent` object
 * retires the search before it; null searches nothing.
 */
export function useMentionSearch(
  intent: { query: string } | null,
  { service = null, workflow, scope }: MentionSources,
): Found {
  const [found, setFound] = useState<Found & { intent: object }>();

  // As an effect event it reads the latest service, workflow and scope when the timer fires,
  // without their changes restarting the search.
  const search = useEffectEvent(async (asked: { query: string }, isRetired: () => boolean) => {
    const show = (status: Found['status'], items: Found['items'] = []) =>
      !isRetired() && setFound({ intent: asked, status, items });
    const assertCurrent = () => {
      if (isRetired()) throw codeError('POST_MENTION_INTENT_RETIRED');
    };
    show('loading');
    try {
      if (!workflow?.getMentionSupport || !scope) throw codeError('POST_MENTIONS_NOT_AVAILABLE');
      await workflow.getMentionSupport(actingAs(scope), { assertCurrent });
      const items = await searchMentionProfiles(service, scope, asked.query, assertCurrent);
      // An empty query is searched too, but its status is "type" whatever comes back.
      show(!asked.query ? 'type' : items.length ? 'ready' : 'empty', items);
    } catch {
      show('error');
    }
  });

  useEffect(() => {
    if (!intent) return;
    let isRetired = false;
    const timer = setTimeout(() => void search(intent, () => isRetired), quietMs);
    return () => {
      // Clearing the timer stops a search that has not begun; the flag silences one already
      // running.
      isRetired = true;
      clearTimeout(timer);
    };
  }, [intent]);

  // Compared by identity, so a new intent shows "waiting" at once, before its own search reports
  // anything.
  return found?.intent === intent ? found : waiting;
}
