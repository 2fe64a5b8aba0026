/** Makes the browser save `file` under this name. */
export function downloadFile(name: string, file: Blob, isCurrent: () => boolean): void {
  const address = URL.createObjectURL(file);
  const link = Object.assign(document.createElement('a'), { href: address, download: name });
  document.body.append(link);
  if (isCurrent()) link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), 1000);
}
