/** A page script with all it imports, as one text; made by the build. */
declare module 'page-script:*' {
  const text: string;
  export default text;
}
