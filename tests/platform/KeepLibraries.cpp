// Keeps all libraries loaded, because the leak checker runs last and can only name those that are still loaded.
extern "C" int dlclose(void*) {
    return 0;
}
