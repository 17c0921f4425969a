type Parts<Modules, Part extends string> = {
  [Name in keyof Modules]: Modules[Name] extends Record<Part, infer Held> ? (held: Held) => void : never
}[keyof Modules]
/** Merges the exports that several modules have under the same name, such as `methods`. */
type MergedExports<Modules, Part extends string> =
  Parts<Modules, Part> extends (held: infer All) => void ? { [Name in keyof All]: All[Name] } : never

export const mergeExports = <Modules extends object, Part extends string>(modules: Modules, part: Part) =>
  Object.assign({}, ...Object.values(modules).map(module => module[part])) as MergedExports<Modules, Part>
