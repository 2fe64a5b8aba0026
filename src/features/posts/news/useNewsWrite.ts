import { useState } from 'react';
import { errorStatus } from '#core/data/errors.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import type { NewsActor, NewsChange, NewsWrite } from './news.records.ts';
import type { NewsService } from './newsService.adapter.ts';

/** What a write says besides who makes it; without an id it is about a new article. */
type Intent = { action: NewsChange['action'] } & Partial<NewsWrite>;

interface NewsWriteOptions {
  service: NewsService;
  accountId: string;
  actor: NewsActor;
  /** A write ended, one way or the other: the list on screen may be old. */
  onSettled(isDone: boolean): void;
}

/** Publishes and removes news, one at a time; what may have arrived is only sent again as it was. */
export function useNewsWrite({ service, accountId, actor, onSettled }: NewsWriteOptions) {
  const [state, setState] = useState<'idle' | 'sending' | 'unknown' | 'refused'>('idle');
  const [command] = useState(() => {
    const options = { expectedAccountId: accountId };
    return createHeldCommand({
      send: ({ action, ...write }: Intent & NewsWrite) => service[action](write, options),
      isRefusal: (error) => [400, 403, 404, 409].includes(errorStatus(error) ?? 0),
    });
  });

  async function settle(sent: Promise<Outcome<unknown>>): Promise<void> {
    setState('sending');
    const { end } = await sent;
    if (end === 'dropped') return;
    setState(end === 'done' ? 'idle' : end);
    if (end !== 'unknown') onSettled(end === 'done');
  }

  return {
    state,
    write: (intent: Intent) =>
      settle(
        command.give({
          article_id: crypto.randomUUID(),
          expected_revision: 0,
          ...intent,
          ...actor,
          mutation_id: crypto.randomUUID(),
        }),
      ),
    verify: () => settle(command.repeat()),
    dismissRefusal: () => setState((now) => (now === 'refused' ? 'idle' : now)),
  };
}
