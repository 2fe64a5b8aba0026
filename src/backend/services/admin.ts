/*
 * Wires what administrators use, each adapter over the same client and loaded from its own feature
 * module. Services with a switch are null until it is set; `ccnl.admin_status` has none, so
 * ccnlAdminService is there on each page. Who may call an operation is not decided here.
 */
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { erasureGateway, planCapabilities, type Wiring } from './wiring.ts';

/**
 * Two capabilities come from this module: the status, which is open, and the economics, which have
 * a switch.
 */
const economics = () => import('#features/admin/economics/economics.adapter.ts');
const market = () => import('#features/admin/market/market.adapter.ts');
const monitor = () => import('#features/admin/monitor/monitor.adapter.ts');
const reviews = () => import('#features/admin/reviews/reviews.adapter.ts');
const reset = () => import('#features/admin/reset/reset.adapter.ts');
const erasure = () => import('../erasure/erasure.adapter.ts');

/**
 * The reset service is lazy twice over. Its adapter comes from the erasure module and the service
 * around it from the reset module, and `resolve` is called only once the latter has loaded. With
 * the switch off, `when` gives null and neither is fetched.
 */
export function adminServices({ client, options }: Wiring) {
  const { resolve, given, when } = planCapabilities(
    {
      'admin.account_reset': lazy(erasure, (m) =>
        m.createAdminAccountResetAdapter(client, erasureGateway(options)),
      ),
      'admin.market_intelligence': lazy(market, (m) => m.createMarketIntelligenceAdapter(client)),
      'admin.monitor_readonly': lazy(monitor, (m) => m.createAdminMonitorAdapter(client)),
      'ccnl.admin_status': lazy(economics, (m) => m.createCnelStatusAdapter(client)),
      'ccnl.economics': lazy(economics, (m) => m.createCnelEconomicsAdapter(client)),
      'reviews.admin_moderation': lazy(reviews, (m) => m.createReviewModerationAdapter(client)),
    },
    {
      'admin.account_reset': options.adminAccountResetEnabled,
      'admin.market_intelligence': options.marketIntelligenceEnabled,
      'admin.monitor_readonly': options.adminMonitorEnabled,
      'ccnl.economics': options.cnelEconomicsEnabled,
      'reviews.admin_moderation': options.reviewModerationEnabled,
    },
  );
  return {
    adminAccountResetService: when('admin.account_reset', () =>
      lazy(reset, (m) => m.createAdminAccountResetService(resolve('admin.account_reset'))),
    ),
    adminMonitorService: given('admin.monitor_readonly'),
    ccnlAdminService: resolve('ccnl.admin_status'),
    ccnlEconomicsService: given('ccnl.economics'),
    marketService: given('admin.market_intelligence'),
    reviewModerationService: given('reviews.admin_moderation'),
  };
}
