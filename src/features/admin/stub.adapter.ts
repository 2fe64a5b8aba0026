/*
 * Makes three adapters through the shared `unbuiltAdapter`, each from its own code and dotted
 * name.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createCnelEconomicsAdapter = unbuiltAdapter('CNEL_ECONOMICS', 'ccnl.economics');
export const createCnelStatusAdapter = unbuiltAdapter('CNEL_STATUS', 'ccnl.admin_status');
export const createMarketAdapter = unbuiltAdapter('MARKET', 'admin.market_intelligence');
