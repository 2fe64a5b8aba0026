import type { Services } from '#backend/services.records.ts';
import type { AdminBinding } from './adminScope.records.ts';

type Optional<Name extends keyof Services> = NonNullable<Services[Name]> | null;

/** What the shell hands to the administration's screens. */
export interface AdminRuntime extends AdminBinding {
  /** In front, with a session that is not being checked again. */
  foreground: boolean;
  isInteractive(): boolean;
  verificationService: Optional<'companyVerificationService'>;
  ccnlAdminService: Optional<'ccnlAdminService'>;
  adminMonitorService: Optional<'adminMonitorService'>;
  marketService: Optional<'marketService'>;
  postService: Optional<'postService'>;
  postWorkflow: Optional<'postWorkflow'>;
  adminAccountResetService: Optional<'adminAccountResetService'>;
  reviewModerationService: Optional<'reviewModerationService'>;
}
