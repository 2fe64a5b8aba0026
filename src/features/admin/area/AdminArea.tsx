/*
 * Draws the administration's overview, company verification and monitor as one screen with three
 * faces, chosen by `page`. `AdminArea` first refuses anybody without an administrator's scope key,
 * then asks `adminMenuLinks` which tools the runtime's services allow. The overview shows those
 * tools as tiles, the other two pages as a strip of buttons over their own panel. The panels
 * receive their services from the same runtime.
 */
import { adminMenuLinks, type NavigationLink } from '#core/routing/adminLinks.ts';
import { AdminMonitorPanel } from '#features/admin/monitor/AdminMonitorPanel.tsx';
import { CompanyVerificationAdmin } from '#features/admin/verification/VerificationReviewPanel.tsx';
import { Button } from '#ui/commands/Button.tsx';
import {
  ArchiveIcon,
  BackIcon,
  DeleteIcon,
  GrowthIcon,
  type Icon,
  ReportIcon,
  StarIcon,
  StatisticsIcon,
  VerifiedIcon,
} from '#ui/icons.ts';
import { ActionTile } from '#ui/surfaces/ActionTile.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { AdminPage } from './AdminPage.tsx';
import { AdminRefusal } from './AdminRefusal.tsx';
import type { AdminRuntime } from './adminRuntime.records.ts';
import { adminScopeKey } from './adminScope.records.ts';
import { refusals } from './refusals.records.ts';

/**
 * The keys are also the type of the `page` prop, so a new page starts with a title here.
 */
const titles = {
  overview: 'Amministrazione',
  verification: 'Verifiche aziende',
  monitor: 'Monitor',
};

/**
 * Looked up by the first member of a menu link, which is also its path, hence the slash in
 * "admin/monitor". `Overview` asserts that the entry exists: a tool added to the menu without one
 * here would get a tile with neither icon nor text.
 */
const tiles: Record<string, { icon: Icon; text: string; tone?: 'red' }> = {
  MarketIntelligence: { icon: GrowthIcon, text: 'Gruppi di opportunità e proposte' },
  ModerazionePost: { icon: ReportIcon, text: 'Post in attesa e segnalazioni' },
  ModerazioneRecensioni: { icon: StarIcon, text: 'Recensioni da controllare' },
  AdminAccountReset: { icon: DeleteIcon, text: 'Elimina i dati, conserva l’accesso', tone: 'red' },
  'admin/monitor': { icon: StatisticsIcon, text: 'Code e automazioni' },
  AdminCompanyVerification: { icon: VerifiedIcon, text: 'Richieste e badge pubblico' },
  AdminCnelImport: { icon: ArchiveIcon, text: 'Contratti e tabelle retributive' },
};

const overviewText =
  'Apri uno degli strumenti disponibili. Ogni lettura e decisione viene verificata dal servizio amministrativo.';

interface AdminAreaProps {
  runtime: AdminRuntime;
  page?: keyof typeof titles;
  onViewCompany?(companyId: string): void;
}

export default function AdminArea({ runtime, page = 'overview', onViewCompany }: AdminAreaProps) {
  // Comes before anything is built from the runtime, so the parts below can count on an
  // administrator with a valid context.
  if (!adminScopeKey(runtime)) return <AdminRefusal {...refusals.area} />;
  // The menu gets the verification service under the name `companyVerificationService`, while the
  // runtime calls it `verificationService`. Without this second name the menu would see no such
  // member.
  const services = { ...runtime, companyVerificationService: runtime.verificationService };
  // The dashboard is left out because the overview is that page and the strip has its own button
  // back to it. The verification page also drops the link to itself.
  const tools = adminMenuLinks({ role: 'admin' }, services).filter(
    ([tool]) =>
      tool !== 'AdminDashboard' && (page !== 'verification' || tool !== 'AdminCompanyVerification'),
  );
  return (
    <AdminPage
      label="Amministrazione"
      kicker="Admin"
      title={titles[page]}
      text={page === 'overview' && overviewText}
    >
      {page === 'overview' ? <Overview tools={tools} /> : <ToolStrip tools={tools} />}
      {page === 'verification' && <Verification runtime={runtime} onViewCompany={onViewCompany} />}
      {page === 'monitor' && <AdminMonitorPanel runtime={runtime} />}
    </AdminPage>
  );
}

function Overview({ tools }: { tools: NavigationLink[] }) {
  return (
    <>
      <nav aria-label="Strumenti amministratore" className="grid grid-cols-2 gap-3 md:grid-cols-3">
        {tools.map(([page, label]) => (
          <ActionTile
            key={page}
            to={`/${page}`}
            title={<span className="whitespace-normal">{label}</span>}
            {...tiles[page]!}
          />
        ))}
      </nav>
      <Note>
        Le metriche founder, Market Pulse e le altre voci in preparazione restano disabilitate
        finché i rispettivi servizi non sono disponibili.
      </Note>
    </>
  );
}

/**
 * On narrow screens the row scrolls sideways and its negative margin lets it run to the edge; from
 * `sm` on it wraps instead.
 */
function ToolStrip({ tools }: { tools: NavigationLink[] }) {
  return (
    <nav
      aria-label="Strumenti amministratore"
      className="-mx-3 flex gap-2 overflow-x-auto px-3 py-1 sm:mx-0 sm:flex-wrap sm:px-0"
    >
      <Button size="sm" icon={BackIcon} to="/AdminDashboard">
        Amministrazione
      </Button>
      {tools.map(([page, label]) => (
        <Button key={page} size="sm" variant="outline" to={`/${page}`}>
          {label}
        </Button>
      ))}
    </nav>
  );
}

/**
 * Three outcomes in a fixed order: a missing service is reported first, since coming back to the
 * app would not help there, then the pause, then the panel.
 */
function Verification({ runtime, onViewCompany }: AdminAreaProps) {
  const { verificationService: service, accountId, scope, foreground } = runtime;
  if (!service) {
    return (
      <Note role="alert" tone="amber">
        La revisione delle aziende non è disponibile con questa configurazione.
      </Note>
    );
  }
  // Returning the note unmounts the panel, so whatever it held in its own state is gone, and it
  // starts afresh when the app is in front again.
  if (!foreground) {
    return <Note role="status">La revisione è in pausa. Riapri l’app per verificare i dati.</Note>;
  }
  // The key changes with the account, the sign-in and the context, which makes React build a new
  // panel: nothing from one administrator's view stays for the next. `isPlatformAdmin` can be set
  // outright because `AdminArea` has already turned away everybody else.
  return (
    <CompanyVerificationAdmin
      key={adminScopeKey(runtime)}
      isPlatformAdmin
      {...{ accountId, scope, service, onViewCompany }}
    />
  );
}
