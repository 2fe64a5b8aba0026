import { useNavigate } from 'react-router';
import { pagePath } from '#core/routing/paths.ts';
import { CompanyProfileSections, type CompanySectionsProps } from './CompanyProfileSections.tsx';

/** The cards inside the application, where an empty one leads to the company's management. */
export function ManagedCompanyProfileSections(props: CompanySectionsProps) {
  const navigate = useNavigate();
  return (
    <CompanyProfileSections
      {...props}
      onManagement={() => void navigate(pagePath('GestioneAzienda'))}
    />
  );
}
