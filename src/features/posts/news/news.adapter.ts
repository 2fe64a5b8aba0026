import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import type { CallOptions } from '#core/data/currency.ts';
import type { NewsCommands } from './news.records.ts';

export type NewsOptions = CallOptions & { expectedAccountId: string };

export function createNewsAdapter(client: CallableClient) {
  const caller = createBackendCaller(client);
  const operation =
    <A extends keyof NewsCommands>(action: A) =>
    (command: NewsCommands[A], options: NewsOptions) =>
      caller.rpc(
        'manage_news',
        { ...command, action, expected_account_id: options.expectedAccountId },
        options,
      );
  return Object.freeze({
    list: operation('list'),
    publish: operation('publish'),
    unpublish: operation('unpublish'),
  });
}

export type NewsAdapter = ReturnType<typeof createNewsAdapter>;
