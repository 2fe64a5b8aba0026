import { useEffect } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey, type ScopeBinding } from '#core/identity/scope.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import {
  createOwnerEditor,
  type EditorResourceState,
  type OwnerEditorController,
  type OwnerEditorOptions,
} from './ownerEditor.controller.ts';

interface Options<Data, Input, Command>
  extends ScopeBinding,
    Omit<OwnerEditorOptions<Data, Input, Command>, 'hints' | 'keptAs'> {
  service: Partial<NotificationEvents>;
  /** Whether the scope is the one that this editor serves. */
  allowed: boolean;
  /** What is edited, and in which session. Another key starts afresh. */
  resourceKey: string;
  /** False while the page is hidden: hints then wait for its return. */
  active?: boolean;
}

/** The owner's editor of a worker or company, kept current by the hints of its inbox. */
export function useOwnerEditorResource<Data, Input, Command extends object>(
  options: Options<Data, Input, Command>,
) {
  const { accountId, scope, service, allowed, resourceKey, active = true } = options;
  const scopeKey = contextScopeKey(accountId, scope);
  const isServed = scopeKey !== null && allowed;
  const calls = useStable<Required<Omit<OwnerEditorOptions<Data, Input, Command>, 'keptAs'>>>({
    read: options.read,
    prepare: options.prepare,
    write: options.write,
    shows: options.shows,
    onConfirmedSave: (data, command) => options.onConfirmedSave?.(data, command),
    hints: (onHint, watch) =>
      service.subscribeNotificationEvents?.(onHint, { ...actingOf(options), ...watch }),
  });
  const [state, editor] = useController<
    EditorResourceState<Data>,
    OwnerEditorController<Data, Input>
  >(
    () => createOwnerEditor({ ...calls, keptAs: `owner editor ${scopeKey}` }),
    JSON.stringify([scopeKey, allowed, resourceKey]),
  );

  useEffect(() => {
    if (!isServed) return;
    editor.setActive(active);
    if (active) return onComeback(() => editor.setActive(true));
  }, [editor, isServed, active]);

  const phase: typeof state.phase = isServed ? state.phase : scopeKey ? 'forbidden' : 'waiting';
  const { save, verify, dismissError, canRetain } = editor;
  /** For a form on the page itself: it shows its failure, which the page's notice would lie over. */
  const saveInPlace = (change: Parameters<typeof save>[0]) =>
    save(change).catch((why) => {
      dismissError();
      throw why;
    });
  return {
    ...state,
    phase,
    /** A save is on its way or in doubt: fields are disabled, or what is typed now would go with it. */
    isBusy: state.saving || phase === 'uncertain',
    /** Buttons that save are disabled. A re-read does not lock them: `save` waits for its end. */
    isLocked: phase !== 'ready' || state.saving,
    save,
    saveInPlace,
    refresh: async () => isServed && editor.refresh(),
    verify,
    dismissError,
    canRetain,
  };
}

export type OwnerEditor<Data, Input> = ReturnType<
  typeof useOwnerEditorResource<Data, Input, object>
>;

/** What a form needs to know of either kind of editor. */
export type EditorStatus = Omit<OwnerEditor<unknown, never>, 'data' | 'save'>;
