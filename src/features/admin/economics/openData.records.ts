import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { cnelArchiveSources, primarySource } from './catalog.records.ts';

/** Where a data set of the labour council can be looked up; null in builds that name no host. */
export const openDataAddress = (type: string, { CNEL_API_ORIGIN } = buildEnvironment) =>
  CNEL_API_ORIGIN ? `${CNEL_API_ORIGIN}/ricerca-api/ricerca/pubblica/open-data?type=${type}` : null;

export const cnelOpenDataLink = openDataAddress(cnelArchiveSources[primarySource].type);
