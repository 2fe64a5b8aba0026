/*
 * Hands a viewer the realtime channel of one company's profile. What the sight check returns is
 * not used; it is called only so that it can refuse, and so it has to stand before the reply that
 * names the channel.
 */
import { exact } from '#core/data/exact.ts';
import companyProfile from '../../channels/companyProfile.ts';
import { channelReply, channelRule } from '../../core/channel.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { requireCompanySight } from '../../domain/companies/sight.ts';
import { companyMembers, namedCompany, visitingMembers } from '../../domain/companies/targets.ts';

const asked = exact({ ...companyMembers, ...visitingMembers });

export default defineProcedure({
  name: 'get_company_profile_realtime_channel',
  actor: 'viewer',
  accepts: asked,
  check: channelRule,
  handler({ db, context, payload }) {
    const id = namedCompany(db, payload);
    requireCompanySight(db, context, id, payload.public_preview);
    return channelReply(companyProfile, id);
  },
});
