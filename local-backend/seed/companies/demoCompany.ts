import type { RealityStatement } from '#features/company-profile/reality/realityCard.records.ts';
import type { Value } from '../../core/database.ts';

type Columns = Record<string, Value>;

export interface DemoCompany {
  /** Of all its sections; without one they stay private. */
  audience?: 'public' | 'followers';
  profile: Columns;
  reality?: RealityStatement;
  projects?: Columns[];
  needs?: Columns[];
}
