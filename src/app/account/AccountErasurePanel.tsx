/** Will let a person erase their account; nothing can be asked for yet. */
export function AccountErasurePanel(_props: {
  service: object;
  accountId: string;
  onLogin(): void;
}) {
  return null;
}
