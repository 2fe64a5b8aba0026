/*
 * Describes what the administration's screens are given: the administrator's binding, from which
 * `adminScopeKey` is made, two signs of whether the app is in use, and one service per tool.
 */
import type { CompanyOperations } from '#features/company-management/adapter/companyCalls.records.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import type { CnelStatusService } from '../economics/catalog.records.ts';
import type { MarketService } from '../market/market.records.ts';
import type { AdminMonitorService } from '../monitor/monitor.records.ts';
import type { AdminAccountResetService } from '../reset/reset.records.ts';
import type { ReviewModerationService } from '../reviews/reviews.records.ts';
import type { AdminBinding } from './adminScope.records.ts';

/** What the shell hands to the administration's screens. */
export interface AdminRuntime extends AdminBinding {
  /** In front, with a session that is not being checked again. */
  foreground: boolean;
  /**
   * A function, so that it can be asked at the moment of an action, while `foreground` is the
   * value from the last render.
   */
  isInteractive(): boolean;
  /**
   * Null where the configuration lacks the service, here as in the members below. A screen has to
   * check before use, as `AdminArea` does with a note in place of the panel.
   */
  verificationService: Pick<CompanyOperations, 'manageVerification'> | null;
  ccnlAdminService: CnelStatusService | null;
  adminMonitorService: AdminMonitorService | null;
  marketService: MarketService | null;
  postService: PostService | null;
  postWorkflow: PostWorkflow | null;
  adminAccountResetService: AdminAccountResetService | null;
  reviewModerationService: ReviewModerationService | null;
}
