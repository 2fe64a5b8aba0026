export function SavedPageNotice(_props: { onRetry(): unknown }) {
  return null;
}
