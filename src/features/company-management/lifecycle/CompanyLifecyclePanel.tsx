/** Will pause, close, recover and transfer companies; its service does not exist yet either. */
export function CompanyLifecyclePanel(_props: {
  service: object;
  accountId: string;
  authGeneration: number;
  foreground: boolean;
  isAdmin: boolean;
  onChanged(): Promise<void>;
}) {
  return null;
}
