import type { CallGuard } from '#backend/call.records.ts';
import { type ActiveContext, isActingRole, type ScopeRef } from '#core/identity/scope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type {
  ConnectionCommand,
  ConnectionReceipt,
  Target,
} from '#features/network/connections/connection.records.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';
import type { ViewerRelationship } from '#features/profile/page/projection.records.ts';

export interface VisitorServices {
  networkService: NetworkService;
  chatService: {
    openContextConversation?(command: ProfileTarget & Target, guard: CallGuard): Promise<unknown>;
  } | null;
  navigation: { openFromProfile(conversationId: string): void };
}

export interface SettledCommand {
  command: Readonly<ConnectionCommand>;
  receipt: ConnectionReceipt;
}

/** What the page of a worker or company tells the buttons under its name. */
export interface VisitorRuntime extends Partial<VisitorServices> {
  accountId?: string;
  authGeneration?: number;
  scope: ScopeRef & Partial<Pick<ActiveContext, 'role'>>;
  target: ProfileTarget;
  relationship: ViewerRelationship | null | undefined;
  name: string;
  /** Changes with every read of the relationship. */
  resourceKey: string;
  active: boolean;
  /** Whether commands may be sent: at this render, and at the moment of asking. */
  interactive: boolean;
  isInteractive(): boolean;
  /** Something changed, or may have: without a confirmed command the page must read again. */
  onChanged(settled?: SettledCommand): void;
  /** The profile's alias link, shared in place of its address. */
  shareUrl?: string | null;
}

export const mayManage = ({ relationship, scope }: VisitorRuntime) =>
  relationship?.can_manage !== false &&
  (scope.context_type === 'worker' ? scope.role === 'owner' : isActingRole(scope.role));

export const mayMessage = ({ relationship }: VisitorRuntime) =>
  relationship?.connection_status === 'accepted' && relationship.can_message === true;

/** Whether the backend confirmed a request to this profile, with which there was nothing before. */
export function isNewRequest(
  settled: SettledCommand | undefined,
  target: ProfileTarget,
  relationship: ViewerRelationship | undefined,
): boolean {
  if (settled?.command.action !== 'request') return false;
  const { command, receipt } = settled;
  return (
    relationship?.connection_status === 'none' &&
    command.target_context_id === target.context_id &&
    receipt.status === 'pending' &&
    receipt.context_id === command.context_id &&
    receipt.write_access.can_manage &&
    receipt.write_access.version === command.expected_write_version
  );
}
