-- All that the service for tables has to know of them, of views, keys and procedures, as one JSON value.
with relation as (
  select c.oid, c.relname, c.relkind, n.nspname
  from pg_class c join pg_namespace n on n.oid = c.relnamespace
  where c.relkind in ('r', 'p', 'v', 'm', 'f', 'c') and n.nspname not in ('pg_catalog', 'information_schema', 'pg_toast')
),
relation_column as (
  select a.attrelid, a.attnum, json_build_object(
    'number', a.attnum,
    'name', a.attname,
    'type', format_type(a.atttypid, -1),
    'exactType', format_type(a.atttypid, a.atttypmod),
    'default', case
      when a.attidentity = 'd' then format('nextval(%L::regclass)',
        pg_get_serial_sequence(format('%I.%I', r.nspname, r.relname), a.attname))
      when a.attgenerated = '' then pg_get_expr(d.adbin, d.adrelid)
    end
  ) as described
  from pg_attribute a
  join relation r on r.oid = a.attrelid
  left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
  where a.attnum > 0 and not a.attisdropped
)
select json_build_object(
  'relations', (
    select json_agg(json_build_object(
      'id', r.oid::int8,
      'name', r.relname,
      'kind', r.relkind,
      'public', r.nspname = 'public',
      'columns', (
        select coalesce(json_agg(c.described order by c.attnum), '[]') from relation_column c where c.attrelid = r.oid
      ),
      'definition', (
        select w.ev_action::text from pg_rewrite w
        where w.ev_class = r.oid and w.rulename = '_RETURN' and r.nspname = 'public'
      )
    )) from relation r
  ),
  'constraints', (
    select coalesce(json_agg(json_build_object(
      'name', k.conname,
      'kind', k.contype,
      'relation', k.conrelid::int8,
      'columns', k.conkey,
      'references', k.confrelid::int8,
      'referenced', k.confkey
    ) order by k.conname), '[]')
    from pg_constraint k join relation r on r.oid = k.conrelid
    where k.contype in ('p', 'u', 'f') and k.conparentid = 0
  ),
  'procedures', (
    select coalesce(json_agg(json_build_object(
      'name', p.proname,
      'arguments', (
        select coalesce(json_agg(json_build_object(
          'name', coalesce(p.proargnames[a.place], ''),
          'type', format_type(a.type, -1),
          'mode', coalesce(p.proargmodes[a.place], 'i')
        ) order by a.place), '[]')
        from unnest(coalesce(p.proallargtypes, p.proargtypes::oid[])) with ordinality a(type, place)
      ),
      'defaults', p.pronargdefaults,
      'returnsSet', p.proretset,
      'returnType', format_type(p.prorettype, -1),
      'returnRelation', nullif(t.typrelid, 0)::int8
    )), '[]')
    from pg_proc p join pg_type t on t.oid = p.prorettype
    where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and t.typname not in ('trigger', 'event_trigger')
  ),
  'types', (
    select json_object_agg(t.typname, format_type(t.oid, -1)) from pg_type t
    where t.typtype in ('b', 'd', 'e', 'r', 'm') and t.typelem = 0 and pg_type_is_visible(t.oid)
  )
)::text as catalogue
