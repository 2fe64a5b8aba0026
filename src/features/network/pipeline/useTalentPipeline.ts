/*
 * Connects the saved talents of a company to the shared paging hook, for the whole list or for one
 * talent. It supplies the keys, the read, and the way a choice is built into a command and sent;
 * the paging hook returns the state the screens use. A confirmed command closes the form kept for
 * it.
 */
import { keptForms } from '#core/data/keptForms.ts';
import { isRefusedOrInvalid } from '#core/data/refusals.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import { radarPageSize } from '../radar/radar.records.ts';
import type { Viewer } from '../radar/radarRuntime.records.ts';
import { useVerifiedPages } from '../radar/useVerifiedPages.ts';
import type { TalentPipelinePage } from './pipeline.records.ts';
import {
  buildPipelineCommand,
  type PipelineChoice,
  type PipelineCommand,
  type PipelineService,
} from './pipelineCommands.records.ts';

export interface TalentPipelineInput extends Viewer {
  open: boolean;
  service: PipelineService;
  path: RadarPath;
  /** Null for the list of all saved talents. */
  workerId: string | null;
}

export function useTalentPipeline(input: TalentPipelineInput) {
  const { acting, accountId, scope, service, path, workerId } = input;
  const onPath = { ...acting, opportunity_scope: path };
  // Leaves out the worker, so it stays the same while a talent is opened and closed, and the list
  // page can be returned to. The key below adds the worker and changes each time.
  const list = JSON.stringify([contextScopeKey(accountId, scope), path]);
  const key = JSON.stringify([list, workerId]);
  // Drafts are kept apart by action, viewer, path and talent, so a note begun for one talent does
  // not appear under another.
  const formKey = (action: PipelineCommand['action']) => `pipeline-${action} ${key}`;
  const pages = useVerifiedPages<TalentPipelinePage, PipelineChoice, PipelineCommand>({
    key,
    list,
    open: input.open && acting.context_type === 'company',
    read(cursor, assertCurrent) {
      // One talent is read whole, without limit or cursor; only the list is paged.
      const asked = workerId ? { talent_context_id: workerId } : { limit: radarPageSize, cursor };
      const command = { ...onPath, action: 'list' as const, ...asked };
      return service.manageCompanyTalentPipeline(command, { assertCurrent });
    },
    build: (page, choice) => buildPipelineCommand(page, workerId, choice),
    send: (command) => service.manageCompanyTalentPipeline({ ...onPath, ...command }),
    isRefusal: isRefusedOrInvalid,
    // Each form is emptied by its own command only: a note outlives a change of stage.
    onConfirmed: ({ action }) => keptForms.close(formKey(action)),
  });
  return { ...pages, formKey };
}
export type TalentPipeline = ReturnType<typeof useTalentPipeline>;
